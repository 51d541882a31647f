#include "platform/Graphics/CIFilter.h"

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

// ---- what the filters do

namespace {
using Inputs = Dictionary;
double number(const Inputs& inputs, const char* key) { return unboxed<double>(inputs[key]); }
QImage image(const Inputs& inputs) { return pixelsOf(as<CIImage>(inputs["inputImage"])->CGImage()); }

// Runs over the colours of all pixels; red, green and blue from 0 to 1.
QImage recoloured(QImage image, Passing<void(double* rgb)> change) {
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
double lightness(const double* rgb) { return 0.2126 * rgb[0] + 0.7152 * rgb[1] + 0.0722 * rgb[2]; }

QImage colorControls(const Inputs& inputs) {
  double saturation = number(inputs, "inputSaturation"), brightness = number(inputs, "inputBrightness"),
         contrast = number(inputs, "inputContrast");
  return recoloured(image(inputs), [&](double* rgb) {
    double grey = lightness(rgb);
    for (int i = 0; i < 3; ++i) rgb[i] = (grey + (rgb[i] - grey) * saturation + brightness - 0.5) * contrast + 0.5;
  });
}
QImage colorMonochrome(const Inputs& inputs) {
  auto color = colorOf(as<CIColor>(inputs["inputColor"])->CGColor());
  double intensity = number(inputs, "inputIntensity"), parts[] = {color.redF(), color.greenF(), color.blueF()};
  return recoloured(image(inputs), [&](double* rgb) {
    double grey = lightness(rgb);
    for (int i = 0; i < 3; ++i) rgb[i] += (grey * parts[i] - rgb[i]) * intensity;
  });
}
QImage gaussianBlur(const Inputs& inputs) {
  auto blurred = image(inputs);
  blur(blurred, number(inputs, "inputRadius"));
  return blurred;
}
QImage crop(const Inputs& inputs) {  // y runs up
  auto whole = image(inputs);
  auto r = as<CIVector>(inputs["inputRectangle"]);
  QRectF part(r->valueAtIndex(0), whole.height() - r->valueAtIndex(1) - r->valueAtIndex(3), r->valueAtIndex(2),
              r->valueAtIndex(3));
  auto pixels = (part & QRectF(whole.rect())).toAlignedRect();
  return pixels.isEmpty() ? QImage() : whole.copy(pixels);
}
QImage affineTransform(const Inputs& inputs) {
  auto t = unboxed<CGAffineTransform>(inputs["inputTransform"]);
  QTransform turned(t.a, -t.b, -t.c, t.d, 0, 0);  // y runs up
  auto whole = image(inputs);
  auto size = turned.mapRect(QRectF(whole.rect())).size();
  bool isPossible = isBitmapSize(std::ceil(size.width()), std::ceil(size.height()));
  return isPossible ? whole.transformed(turned, Qt::SmoothTransformation) : QImage();
}
QImage textImage(const Inputs& inputs) {
  auto font = UIFont::fontWithNameSize(as<NSString>(inputs["inputFontName"]), number(inputs, "inputFontSize"));
  auto text = as<NSString>(inputs["inputText"]);
  auto size = sizeWithFontConstrainedToSizeLineBreakMode(text, font, {1e6, 1e6}, NSLineBreakByWordWrapping);
  UIGraphicsBeginImageContextWithOptions(size, false, std::max(1.0, number(inputs, "inputScaleFactor")));
  drawInRectWithFontLineBreakModeAlignment(text, {{}, size}, font, NSLineBreakByWordWrapping, NSTextAlignmentLeft);
  auto drawn = UIGraphicsGetImageFromCurrentImageContext();
  UIGraphicsEndImageContext();
  return drawn ? pixelsOf(drawn->CGImage()) : QImage();
}

struct Input {
  const char *key, *className;
  Object (*standard)();
};
template <auto value>
Object fixed() {
  return box(value);
}
Object nothing() { return {}; }
}  // namespace

struct CIFilter::Kind {
  const char* name;
  std::vector<Input> inputs;
  QImage (*apply)(const Inputs&);
};
static const std::vector<CIFilter::Kind>& kinds() {
  constexpr Input picture{"inputImage", "CIImage", nothing};
  static const auto& all = *new std::vector<CIFilter::Kind>{
      {"CIColorControls",
       {picture,
        {"inputSaturation", "NSNumber", fixed<1>},
        {"inputBrightness", "NSNumber", fixed<0>},
        {"inputContrast", "NSNumber", fixed<1>}},
       colorControls},
      {"CIColorMonochrome",
       {picture,
        {"inputColor", "CIColor", [] { return Object(make<CIColor>(make<CGColor>(0.6, 0.45, 0.3, 1.0))); }},
        {"inputIntensity", "NSNumber", fixed<1>}},
       colorMonochrome},
      {"CIGaussianBlur", {picture, {"inputRadius", "NSNumber", fixed<10>}}, gaussianBlur},
      {"CICrop",
       {picture,
        {"inputRectangle", "CIVector",
         [] {
           return Object(make<CIVector>(std::vector<CGFloat>{0, 0, maxBitmapSide, maxBitmapSide}));
         }}},
       crop},
      {"CIAffineTransform",
       {picture, {"inputTransform", "CGAffineTransform", [] { return box(CGAffineTransform()); }}},
       affineTransform},
      {"CITextImageGenerator",
       {{"inputText", "NSString", nothing},
        {"inputFontName", "NSString", [] { return Object("Helvetica"); }},
        {"inputFontSize", "NSNumber", fixed<12>},
        {"inputScaleFactor", "NSNumber", fixed<1>}},
       textImage},
  };
  return all;
}

// ---- the filter itself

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
    for (auto& input : kind_->inputs) inputs_->setValueForKey(input.standard(), input.key);
}
Dictionary CIFilter::attributes() const {
  auto all = make<NSMutableDictionary>();
  if (kind_)
    for (auto& input : kind_->inputs) {
      auto its = make<NSMutableDictionary>();
      its->setObjectForKey(input.className, kCIAttributeClass);
      its->setValueForKey(input.standard(), kCIAttributeDefault);
      all->setObjectForKey(its, input.key);
    }
  return all;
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
static bool fits(const Object& value, const Input& input) {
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
  else if (value && !fits(value, *input))
    NSLog("The filter %@ takes a %s for %s, not %@", name(), input->className, input->key, value);
  else
    inputs_->setValueForKey(value, key);
}
