// Reads captions from timed text, an XML format.
#pragma once
#include "app/Classes/Records/MovieCaption.h"
#include "platform/Foundation/XML/NSXMLDocument.h"

class MovieCaptionParser : public NSObject {
  OBJECT(MovieCaptionParser, NSObject)
  // Return null if the XML isn't timed text.
  static Ref<MovieCaption> movieCaptionFromXMLString(const String& text);
  static Ref<MovieCaption> movieCaptionFromXMLDocument(const Ref<NSXMLDocument>& document);
};
