// What is said in a film, and where it is to be written.
#pragma once
#include "platform/Graphics/CGGeometry.h"
#include "platform/Runtime/Values/Values.h"

class MovieCaptionSample : public NSObject {
  OBJECT(MovieCaptionSample, NSObject)
  PROPERTY(double, time, setTime)  // in seconds from the film's beginning; it holds until the next one
  PROPERTY(String, text, setText)  // empty for a pause
};

class MovieCaption : public NSObject {
  OBJECT(MovieCaption, NSObject)
  PROPERTY(String, version, setVersion)
  PROPERTY(CGRect, headerBox, setHeaderBox)  // of all captions in the picture
  PROPERTY(String, fontName, setFontName)
  PROPERTY(double, fontSize, setFontSize)
  PROPERTY(CGRect, textBox, setTextBox)  // of the text in there
  PROPERTY(Array, samples, setSamples)   // in the order of their times
};
