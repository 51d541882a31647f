// Where the catalogue is and what it has to be told, as the application's configuration says.
#pragma once
#include "platform/Foundation/Web/NSURL.h"

struct CatalogueSite {
  static void prepare();  // before the first request: trusts who signs for the site, and knows where it is

  // https://www.example.org/, by the language of the device or that of the films.
  static String address(const String& language);
  static String plainAddress(const String& language);  // http, for browsers that don't know who signs for the site
  // One that shows on a screen, with the path that it has on the site in the language of the interface.
  static Ref<NSURL> page(const char* french, const char* english);
  static String apiKey();
  static String alwaysFrenchPartner();

  static String interfaceLanguage();  // of the device: fr, fr-CA, en
  static String moviesLanguage();     // fr, en

  // The member's session, as the catalogue gave it; nothing while nobody is logged in.
  static Dictionary member();
  static void setMember(const Dictionary& session);
  static String memberToken();  // goes with each request of the member's
  static constexpr char memberTokenHeader[] = "UUID_USER";

  // A name or a value as one part of an address.
  static std::string escaped(const String& text);
};
