// The addresses and keys of the catalogue's web site, read from Info.plist, and the session of the logged-in member.
#pragma once
#include "app/Classes/Catalogue/CatalogueLanguage.h"
#include "platform/Foundation/Web/NSURL.h"

struct CatalogueSite {
  // Installs the site's certificate authority and its server's address. Call this before the first request.
  static void prepare();
  // Returns a message if one of the site's hosts is missing or invalid, or if the file of its certificate authority
  // contains no certificate, otherwise null.
  static String configurationError();

  // Returns the root of the site in a language: https://www.example.org/
  static String address(const String& language);
  // Returns an address with http, for browsers that don't trust the site's certificate: http://www.example.org/
  static String plainAddress(const String& language);
  // Returns the address of a page in the language that the viewer has chosen: pageURL(&CatalogueLanguage::receipts)
  static Ref<NSURL> pageURL(const char* CatalogueLanguage::*path);
  static String apiKey();
  static String frenchOnlyPartner();  // the slug of a partner whose films are always listed in French

  static String deviceLanguage();  // the first of the device's languages in which the application has texts
  static String moviesLanguage();  // the language that the viewer chose for films: "fr" or "en"

  // The catalogue's response to the log-in or the latest token renewal, with "token" and "username". Null while nobody
  // is logged in. A session belongs to the site that issued it: with other hosts in Info.plist, nobody is logged in.
  static Dictionary memberSession();
  static void setMemberSession(const Dictionary& session);
  static String memberToken();  // authenticates the member's requests, in the header below
  static constexpr char memberTokenHeader[] = "UUID_USER";

  // Escapes a string for use as one path component or query value: "a/b" becomes "a%2Fb".
  static std::string percentEscaped(const String& text);
};
