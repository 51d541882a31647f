#include "app/Classes/Records/MovieCaptionParser.h"

#include <cstdio>

IMPLEMENT(MovieCaption)
IMPLEMENT(MovieCaptionSample)
IMPLEMENT(MovieCaptionParser)

static double number(const Ref<NSXMLNode>& node, Key attribute) {
  auto text = node ? node->attributeForName(attribute) : nullptr;
  return text ? text->doubleValue() : 0;
}
static Ref<NSXMLNode> first(const Ref<NSXMLNode>& node, Key name) {
  return node ? as<NSXMLNode>(node->elementsForName(name)->firstObject()) : nullptr;
}

// Parses 00:01:02.500 or a number of seconds. Returns a negative number if the text doesn't begin with a digit.
static double timeFrom(const String& text) {
  int hours, minutes;
  double seconds;
  if (text && sscanf(text->utf8().c_str(), "%d:%d:%lf", &hours, &minutes, &seconds) == 3)
    return hours * 3600 + minutes * 60 + seconds;
  return text && text->length() && isdigit(text->characterAtIndex(0)) ? text->doubleValue() : -1;
}
static Array samplesIn(const Ref<NSXMLNode>& stream) {
  auto samples = make<NSMutableArray>();
  for (auto& element : stream->elementsForName("TextSample")) {
    auto node = as<NSXMLNode>(element);
    auto sample = make<MovieCaptionSample>();
    auto text = node->attributeForName("text");
    sample->setTime(timeFrom(node->attributeForName("sampleTime")));
    sample->setText(text ? text : node->stringValue());
    if (sample->time() >= 0) samples->addObject(sample);
  }
  return samples->sortedArrayUsingComparator([](const Object& a, const Object& b) {
    auto first = as<MovieCaptionSample>(a)->time(), second = as<MovieCaptionSample>(b)->time();
    return first < second ? -1 : first > second;
  });
}

Ref<MovieCaption> MovieCaptionParser::movieCaptionFromXMLDocument(const Ref<NSXMLDocument>& document) {
  auto stream = document ? document->rootElement() : nullptr;
  if (!stream || !stream->name()->isEqualToString("TextStream")) return {};
  auto header = first(stream, "TextStreamHeader"), description = first(header, "TextSampleDescription");
  auto box = first(description, "TextBox"), font = first(first(description, "FontTable"), "FontTableEntry");
  auto captions = make<MovieCaption>();
  captions->setDocument(document);
  captions->setVersion(stream->attributeForName("version"));
  captions->setHeaderBox(CGRectMake(number(header, "translation_x"), number(header, "translation_y"),
                                    number(header, "width"), number(header, "height")));
  captions->setFontName(font ? font->attributeForName("fontName") : nullptr);
  captions->setFontSize(number(first(description, "Style"), "fontSize"));
  captions->setTextBox(CGRectMake(number(box, "left"), number(box, "top"), number(box, "right") - number(box, "left"),
                                  number(box, "bottom") - number(box, "top")));
  captions->setSamples(samplesIn(stream));
  return captions;
}
Ref<MovieCaption> MovieCaptionParser::movieCaptionFromXMLString(const String& text) {
  return movieCaptionFromXMLDocument(NSXMLDocument::documentWithXMLString(text));
}
