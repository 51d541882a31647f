#include "platform/Graphics/CIFilter.h"

#include <algorithm>
#include <cmath>

#include "platform/Graphics/NSString+Drawing.h"
#include "platform/Graphics/Qt.h"
#include "platform/Graphics/UIGraphics.h"
#include "platform/Graphics/vImage.h"
#include "platform/Runtime/Values/Values.h"

IMPLEMENT(CIImage)
IMPLEMENT(CIColor)
IMPLEMENT(CIVector)
IMPLEMENT(CIFilter)

bool CIColor::isEqual(const Object& other) const {
  auto color = as<CIColor>(other);
  return color && equal(color_, color->color_);
}
bool CIVector::isEqual(const Object& other) const {
  auto vector = as<CIVector>(other);
  return vector && values_ == vector->values_;
}
String CIVector::description() const {
  std::string text = "[";
  for (auto v : values_) text += (text.size() > 1 ? " " : "") + format("%g", v)->utf8();
  return text + "]";
}

// ---- operations of the filters

namespace {
using Inputs = Dictionary;
double numberInput(const Inputs& inputs, const char* key) { return unboxed<double>(inputs[key]); }
QImage image(const Inputs& inputs) { return pixelsOf(as<CIImage>(inputs["inputImage"])->CGImage()); }

// Applies `change` to the colour of each pixel. Red, green and blue are from 0 to 1.
QImage mapColors(QImage image, FunctionRef<void(double* rgb)> change) {
  image.convertTo(QImage::Format_ARGB32);
  for (int y = 0; y < image.height(); ++y)
    for (auto p = reinterpret_cast<QRgb*>(image.scanLine(y)), end = p + image.width(); p != end; ++p) {
      double rgb[] = {qRed(*p) / 255.0, qGreen(*p) / 255.0, qBlue(*p) / 255.0};
      change(rgb);
      auto byte = [&](int i) { return int(std::lround(std::clamp(rgb[i], 0.0, 1.0) * 255)); };
      *p = qRgba(byte(0), byte(1), byte(2), qAlpha(*p));
    }
  return image;
}
double luminance(const double* rgb) { return 0.2126 * rgb[0] + 0.7152 * rgb[1] + 0.0722 * rgb[2]; }

QImage colorControls(const Inputs& inputs) {
  double saturation = numberInput(inputs, "inputSaturation"), brightness = numberInput(inputs, "inputBrightness"),
         contrast = numberInput(inputs, "inputContrast");
  return mapColors(image(inputs), [&](double* rgb) {
    double grey = luminance(rgb);
    for (int i = 0; i < 3; ++i) rgb[i] = (grey + (rgb[i] - grey) * saturation + brightness - 0.5) * contrast + 0.5;
  });
}
QImage colorMonochrome(const Inputs& inputs) {
  auto color = colorOf(as<CIColor>(inputs["inputColor"])->CGColor());
  double intensity = numberInput(inputs, "inputIntensity"), parts[] = {color.redF(), color.greenF(), color.blueF()};
  return mapColors(image(inputs), [&](double* rgb) {
    double grey = luminance(rgb);
    for (int i = 0; i < 3; ++i) rgb[i] += (grey * parts[i] - rgb[i]) * intensity;
  });
}
QImage gaussianBlur(const Inputs& inputs) {
  auto blurred = image(inputs);
  blur(blurred, numberInput(inputs, "inputRadius"));
  return blurred;
}
QImage crop(const Inputs& inputs) {  // y of the rectangle grows upwards
  auto input = image(inputs);
  auto r = as<CIVector>(inputs["inputRectangle"]);
  QRectF part(r->valueAtIndex(0), input.height() - r->valueAtIndex(1) - r->valueAtIndex(3), r->valueAtIndex(2),
              r->valueAtIndex(3));
  auto pixels = (part & QRectF(input.rect())).toAlignedRect();
  return pixels.isEmpty() ? QImage() : input.copy(pixels);
}
QImage affineTransform(const Inputs& inputs) {
  auto t = unboxed<CGAffineTransform>(inputs["inputTransform"]);
  QTransform transform(t.a, -t.b, -t.c, t.d, 0, 0);  // the given transform is for coordinates in which y grows upwards
  auto input = image(inputs);
  auto size = transform.mapRect(QRectF(input.rect())).size();
  bool isPossible = isBitmapSize(std::ceil(size.width()), std::ceil(size.height()));
  return isPossible ? input.transformed(transform, Qt::SmoothTransformation) : QImage();
}
QImage textGenerator(const Inputs& inputs) {
  auto font = UIFont::fontWithNameSize(as<NSString>(inputs["inputFontName"]), numberInput(inputs, "inputFontSize"));
  auto text = as<NSString>(inputs["inputText"]);
  auto size = sizeWithFontConstrainedToSizeLineBreakMode(text, font, {1e6, 1e6}, NSLineBreakByWordWrapping);
  UIGraphicsBeginImageContextWithOptions(size, false, std::max(1.0, numberInput(inputs, "inputScaleFactor")));
  drawInRectWithFontLineBreakModeAlignment(text, {{}, size}, font, NSLineBreakByWordWrapping, NSTextAlignmentLeft);
  auto drawn = UIGraphicsGetImageFromCurrentImageContext();
  UIGraphicsEndImageContext();
  return drawn ? pixelsOf(drawn->CGImage()) : QImage();
}

struct Input {
  const char *key, *className;
  Object (*defaultValue)();
};
template <auto value>
Object constant() {
  return box(value);
}
Object nullValue() { return {}; }
}  // namespace

struct CIFilter::Kind {
  const char* name;
  std::vector<Input> inputs;
  QImage (*apply)(const Inputs&);
};
static const std::vector<CIFilter::Kind>& kinds() {
  constexpr Input imageInput{"inputImage", "CIImage", nullValue};
  static const auto& filters = *new std::vector<CIFilter::Kind>{
      {"CIColorControls",
       {imageInput,
        {"inputSaturation", "NSNumber", constant<1>},
        {"inputBrightness", "NSNumber", constant<0>},
        {"inputContrast", "NSNumber", constant<1>}},
       colorControls},
      {"CIColorMonochrome",
       {imageInput,
        {"inputColor", "CIColor", [] { return Object(make<CIColor>(make<CGColor>(0.6, 0.45, 0.3, 1.0))); }},
        {"inputIntensity", "NSNumber", constant<1>}},
       colorMonochrome},
      {"CIGaussianBlur", {imageInput, {"inputRadius", "NSNumber", constant<10>}}, gaussianBlur},
      {"CICrop",
       {imageInput,
        {"inputRectangle", "CIVector",
         [] {
           return Object(make<CIVector>(std::vector<CGFloat>{0, 0, maxBitmapSide, maxBitmapSide}));
         }}},
       crop},
      {"CIAffineTransform",
       {imageInput, {"inputTransform", "CGAffineTransform", [] { return box(CGAffineTransform()); }}},
       affineTransform},
      {"CITextImageGenerator",
       {{"inputText", "NSString", nullValue},
        {"inputFontName", "NSString", [] { return Object("Helvetica"); }},
        {"inputFontSize", "NSNumber", constant<12>},
        {"inputScaleFactor", "NSNumber", constant<1>}},
       textGenerator},
  };
  return filters;
}

// ---- CIFilter

Ref<CIFilter> CIFilter::filterWithName(const String& name) {
  for (auto& kind : kinds())
    if (name && name->isEqualToString(kind.name)) {
      auto filter = make<CIFilter>();
      filter->kind_ = &kind;
      return filter;
    }
  return {};
}
String CIFilter::name() const { return kind_ ? kind_->name : nullptr; }
void CIFilter::setDefaults() {
  if (kind_)
    for (auto& input : kind_->inputs) inputs_->setValueForKey(input.defaultValue(), input.key);
}
Dictionary CIFilter::attributes() const {
  auto result = make<NSMutableDictionary>();
  if (kind_)
    for (auto& input : kind_->inputs) {
      auto inputAttributes = make<NSMutableDictionary>();
      inputAttributes->setObjectForKey(input.className, kCIAttributeClass);
      inputAttributes->setValueForKey(input.defaultValue(), kCIAttributeDefault);
      result->setObjectForKey(inputAttributes, input.key);
    }
  return result;
}
Ref<CIImage> CIFilter::outputImage() const {
  if (!kind_) return {};
  for (auto& input : kind_->inputs)
    if (!inputs_[input.key]) return {};
  auto image = imageOf(kind_->apply(inputs_));
  return image ? make<CIImage>(image) : nullptr;
}

static const Input* inputNamed(const CIFilter::Kind* kind, Key key) {
  if (kind)
    for (auto& input : kind->inputs)
      if (key == input.key) return &input;
  return nullptr;
}
static bool accepts(const Object& value, const Input& input) {
  if (auto c = Class::named(input.className)) return value->isa().isKindOf(*c);
  CGAffineTransform transform;
  return Boxed<CGAffineTransform>::unbox(value, transform);
}
Object CIFilter::valueForKey(Key key) {
  if (key == "outputImage") return outputImage();
  return inputNamed(kind_, key) ? inputs_[key] : super::valueForKey(key);
}
void CIFilter::setValueForKey(const Object& value, Key key) {
  auto input = inputNamed(kind_, key);
  if (!input)
    super::setValueForKey(value, key);
  else if (value && !accepts(value, *input))
    NSLog("The filter %@ takes a %s for %s, not %@", name(), input->className, input->key, value);
  else
    inputs_->setValueForKey(value, key);
}
