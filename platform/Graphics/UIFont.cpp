#include "platform/Graphics/UIFont.h"

#include <QFontDatabase>
#include <QFontMetricsF>
#include <algorithm>
#include <map>
#include <mutex>

#include "platform/Graphics/Qt.h"
#include "platform/Runtime/Values/Format.h"
#include "platform/Runtime/Values/NSString.h"

IMPLEMENT(UIFont)

struct UIFont::Face {
  QFont font;
  std::string name;
  double size, ascent, descent, capHeight, xHeight;
};

UIFont::UIFont() = default;
UIFont::~UIFont() = default;
void UIFont::init() { face_ = systemFontOfSize(systemFontSize())->face_; }
void UIFont::init(std::shared_ptr<const Face> face) { face_ = std::move(face); }
QFont fontOf(const UIFont& font) { return font.face().font; }

static constexpr char systemFamily[] = "LiberationSans";
// Font families that are replaced, each with a family that has the same metrics.
static constexpr std::pair<std::string_view, std::string_view> replacements[] = {{"Helvetica", systemFamily}};

namespace {

struct Style {
  std::string_view name;
  QFont::Weight weight;
  bool isItalic;
};

}  // namespace

static constexpr Style styles[] = {{"", QFont::Normal, false},        {"Regular", QFont::Normal, false},
                                   {"Bold", QFont::Bold, false},      {"Italic", QFont::Normal, true},
                                   {"Oblique", QFont::Normal, true},  {"BoldItalic", QFont::Bold, true},
                                   {"BoldOblique", QFont::Bold, true}};

// Returns the family's name as Qt writes it: "Liberation Sans" for "LiberationSans", and also for "Helvetica", which it
// replaces. If the family isn't installed, returns Qt's default family in these cases, and an empty string in any
// other.
static QString installedFamily(std::string_view name) {
  for (auto& [original, replacement] : replacements)
    if (name == original) name = replacement;
  auto spaceless = QString::fromUtf8(name.data(), qsizetype(name.size())).remove(' ');
  for (auto& family : QFontDatabase::families())
    if (QString(family).remove(' ') == spaceless) return family;
  return name == systemFamily ? QFont().family() : QString();
}

// Returns a font whose measures grow evenly with its size, whatever the screen's resolution. Glyphs aren't hinted, and
// one point is one pixel.
static QFont scalableFont(const QString& family, const Style& style, double size) {
  static const auto& device = *[] {
    auto image = new QImage(1, 1, QImage::Format_ARGB32_Premultiplied);
    image->setDotsPerMeterX(2835);  // 72 dots per inch
    image->setDotsPerMeterY(2835);
    return image;
  }();
  QFont font(family, -1, style.weight, style.isItalic);
  font.setPointSizeF(size);
  font.setHintingPreference(QFont::PreferNoHinting);
  return QFont(font, &device);
}

Ref<UIFont> UIFont::findOrCreate(const std::string& name, CGFloat size) {
  static auto& fonts = *new std::map<std::pair<std::string, CGFloat>, Ref<UIFont>>;
  static std::mutex lock;
  if (!(size > 0)) size = systemFontSize();
  std::lock_guard guard(lock);
  auto& font = fonts[{name, size}];
  if (font) return font;

  createQtApplication();
  auto dash = std::min(name.rfind('-'), name.size());
  auto family = installedFamily(std::string_view(name).substr(0, dash));
  auto styleName = std::string_view(name).substr(std::min(dash + 1, name.size()));
  auto style = std::find_if(std::begin(styles), std::end(styles), [&](auto& s) { return s.name == styleName; });
  if (family.isEmpty() || style == std::end(styles)) return {};
  auto qtFont = scalableFont(family, *style, size);
  QFontMetricsF m(qtFont);
  font = make<UIFont>(std::make_shared<const Face>(
      Face{qtFont, name, size, m.ascent() + m.leading(), m.descent(), m.capHeight(), m.xHeight()}));
  return font;
}

Ref<UIFont> UIFont::fontWithNameSize(const String& name, CGFloat size) {
  auto font = name ? findOrCreate(name->utf8(), size) : nullptr;
  if (!font) NSLog("There is no font named %@", name);
  return font;
}
Ref<UIFont> UIFont::systemFontOfSize(CGFloat size) { return findOrCreate(systemFamily, size); }
Ref<UIFont> UIFont::boldSystemFontOfSize(CGFloat size) {
  return findOrCreate(systemFamily + std::string("-Bold"), size);
}
Ref<UIFont> UIFont::italicSystemFontOfSize(CGFloat size) {
  return findOrCreate(systemFamily + std::string("-Italic"), size);
}
Ref<UIFont> UIFont::fontWithSize(CGFloat size) const { return findOrCreate(face_->name, size); }

String UIFont::fontName() const { return face_->name; }
String UIFont::familyName() const { return face_->name.substr(0, face_->name.rfind('-')); }
CGFloat UIFont::pointSize() const { return face_->size; }
CGFloat UIFont::ascender() const { return face_->ascent; }
CGFloat UIFont::descender() const { return -face_->descent; }
CGFloat UIFont::lineHeight() const { return face_->ascent + face_->descent; }
CGFloat UIFont::capHeight() const { return face_->capHeight; }
CGFloat UIFont::xHeight() const { return face_->xHeight; }

bool UIFont::isEqual(const Object& other) const {
  auto font = as<UIFont>(other);
  return font && face_->name == font->face_->name && face_->size == font->face_->size;
}
size_t UIFont::hash() const { return std::hash<std::string>()(face_->name) * 31 + std::hash<CGFloat>()(face_->size); }
String UIFont::description() const { return format("%s %g", face_->name, face_->size); }
