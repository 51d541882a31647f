// The captions of a film and their position in the picture.
#pragma once
#include "platform/Graphics/CGGeometry.h"
#include "platform/Runtime/Values/Values.h"

class NSXMLDocument;

class MovieCaptionSample : public NSObject {
  OBJECT(MovieCaptionSample, NSObject)
  PROPERTY(double, time, setTime)  // in seconds from the film's start; shown until the next sample
  PROPERTY(String, text, setText)  // empty for a pause
};

class MovieCaption : public NSObject {
  OBJECT(MovieCaption, NSObject)
  PROPERTY(Ref<NSXMLDocument>, document, setDocument)  // that these captions were read from
  PROPERTY(String, version, setVersion)
  PROPERTY(CGRect, headerBox, setHeaderBox)  // area of the captions in the picture
  PROPERTY(String, fontName, setFontName)
  PROPERTY(double, fontSize, setFontSize)
  PROPERTY(CGRect, textBox, setTextBox)  // area of the text in the header box
  PROPERTY(Array, samples, setSamples)   // sorted by time
};
