// Finds the text styles of a row, and measures its texts.
#include <cfloat>
#include <cmath>
#include <map>

#include "framework/Classes/Foundation/Private/Additions/PropertyAdditions.h"
#include "framework/Classes/Foundation/Public/Conversion/NSValueTransformer+QWAddition.h"
#include "framework/Classes/Foundation/Public/Helpers/Text/QWStringHelper.h"
#include "framework/Classes/Foundation/Public/NSObject+QWSingleton.h"
#include "framework/Classes/Styles/NSMutableDictionary+QWStyleParsing.h"
#include "framework/Classes/UI/Public/Table/TableViewCellController/Additions/Layout/TextStyle.h"
#include "platform/Runtime/NSException.h"
#include "platform/UIKit/Views/UILabel.h"

static Dictionary textStyleOf(const Ref<UIFont>& font, NSTextAlignment alignment) {
  return dictionaryOf({{QWDynamicLayoutFont, font},
                       {QWDynamicLayoutTextAlignment, box(int64_t(alignment))},
                       {QWDynamicLayoutLineBreakMode, box(int64_t(NSLineBreakByWordWrapping))},
                       {QWDynamicLayoutNumberOfLines, box(int64_t(0))}});
}

const StandardTextStyles* standardTextStyles(QWTableViewCellStyle style) {
  static const auto& stylesByCellStyle = *new auto([] {
    auto bold = UIFont::boldSystemFontOfSize(17), regular = UIFont::systemFontOfSize(17);
    return std::array<StandardTextStyles, 3>{
        {{textStyleOf(bold, NSTextAlignmentRight), textStyleOf(regular, NSTextAlignmentLeft)},
         {textStyleOf(bold, NSTextAlignmentLeft), textStyleOf(regular, NSTextAlignmentRight)},
         {textStyleOf(bold, NSTextAlignmentLeft), textStyleOf(UIFont::systemFontOfSize(14), NSTextAlignmentLeft)}}};
  }());
  bool hasStandardStyles = style >= QWTableViewCellStyleIPadForm && style <= QWTableViewCellStyleSubtitle2;
  return hasStandardStyles ? &stylesByCellStyle[size_t(style - QWTableViewCellStyleIPadForm)] : nullptr;
}

namespace {
// The text styles of rows without a cell. They are cached with the style that these rows share, because most rows are
// measured before they have a cell.
struct TextStyles : Attachment {
  std::map<std::pair<QWTableViewCellStyle, bool>, Dictionary> stylesByLabel;
};
}  // namespace
static constexpr char key = 0;

Dictionary QWTableViewCellController::labelTextStyle(bool isDetail) {
  auto style = cellStyle();
  auto find = [&] {
    Dictionary defaults;
    if (auto standard = standardTextStyles(style)) defaults = isDetail ? standard->detail : standard->text;
    return styleForViewWithKeyPathDefaultStyle(isDetail ? "tableViewCell.detailTextLabel" : "tableViewCell.textLabel",
                                               defaults);
  };
  auto rowStyle = view() ? nullptr : controllerStyle();
  if (!rowStyle) return find();
  if (!attachment(*rowStyle, &key)) attach(*rowStyle, &key, std::make_shared<TextStyles>());
  auto& cachedStyle = static_cast<TextStyles&>(*attachment(*rowStyle, &key)).stylesByLabel[{style, isDetail}];
  if (!cachedStyle) cachedStyle = find();
  return cachedStyle;
}
Dictionary QWTableViewCellController::textStyle() {
  if (!textLabelStyle_) textLabelStyle_ = labelTextStyle(false);
  return textLabelStyle_;
}
Dictionary QWTableViewCellController::detailTextStyle() {
  if (!detailTextLabelStyle_) detailTextLabelStyle_ = labelTextStyle(true);
  return detailTextLabelStyle_;
}

// Copies the text style of an existing label into `style`.
static void readLabel(const UILabel& label, const MutableDictionary& style) {
  style->setObjectForKey(label.font(), QWDynamicLayoutFont);
  style->setObjectForKey(box(int64_t(label.textAlignment())), QWDynamicLayoutTextAlignment);
  style->setObjectForKey(box(int64_t(label.lineBreakMode())), QWDynamicLayoutLineBreakMode);
  style->setObjectForKey(box(int64_t(label.numberOfLines())), QWDynamicLayoutNumberOfLines);
}

template <auto& labels>
static Object labelled(const MutableDictionary& style, Key key) {
  static const auto& descriptor = *new auto([] {
    QWPropertyExtendedAttributes attributes;
    labels(attributes);
    return attributes.enumDescriptor();
  }());
  return box(enumValueForKeyWithEnumDescriptor(style, key, descriptor));
}
static constexpr auto alignments =
    LABELS(UITextAlignment, UITextAlignmentLeft, UITextAlignmentCenter, UITextAlignmentRight);
static constexpr auto lineBreaks =
    LABELS(UILineBreakMode, UILineBreakModeWordWrap, UILineBreakModeCharacterWrap, UILineBreakModeClip,
           UILineBreakModeHeadTruncation, UILineBreakModeTailTruncation, UILineBreakModeMiddleTruncation);

// Returns null if the value of "font" isn't a font. The reason is logged when the style is applied to the label.
static Ref<UIFont> fontFromSheet(const Object& description) try {
  return as<UIFont>(transformToClass(description, &UIFont::theClass()));
} catch (const NSException&) {
  return {};
}
// Returns the font that a style sheet defines for a label, with "font" or with "fontName" and "fontSize". If one of the
// latter is missing, it is that of `defaultFont`. An unknown font is replaced by `defaultFont`.
static Ref<UIFont> fontOf(const MutableDictionary& sheet, const Ref<UIFont>& defaultFont) {
  if (auto description = sheet->objectForKey("font")) {
    auto font = fontFromSheet(description);
    return font ? font : defaultFont;
  }
  auto name = stringForKey(sheet, "fontName");
  auto size = cgFloatForKey(sheet, "fontSize");
  if (size <= 0) size = defaultFont->pointSize();
  auto namedFont = name ? UIFont::fontWithNameSize(name, size) : nullptr;
  return namedFont ? namedFont : defaultFont->fontWithSize(size);
}
// Copies the text style that a style sheet defines for a label into `style`.
static void readSheet(const MutableDictionary& sheet, const MutableDictionary& style) {
  style->setObjectForKey(fontOf(sheet, fontIn(style)), QWDynamicLayoutFont);
  if (sheet->objectForKey("textAlignment"))
    style->setObjectForKey(labelled<alignments>(sheet, "textAlignment"), QWDynamicLayoutTextAlignment);
  if (sheet->objectForKey("numberOfLines"))
    style->setObjectForKey(box(integerForKey(sheet, "numberOfLines")), QWDynamicLayoutNumberOfLines);
  if (sheet->objectForKey("lineBreakMode"))
    style->setObjectForKey(labelled<lineBreaks>(sheet, "lineBreakMode"), QWDynamicLayoutLineBreakMode);
}
// Returns the style that the row's style has for the object at `keyPath`, such as "tableViewCell.textLabel". A style
// can only be found for an existing object, so the shared instance of a class stands in for an object that doesn't
// exist yet.
static MutableDictionary styleAlong(const String& keyPath, Object object, MutableDictionary style) {
  auto names = keyPath->componentsSeparatedByString(".");
  for (auto& each : names) {
    auto name = as<NSString>(each);
    auto property = make<QWProperty>(object, textOf(name));
    auto next = property->value();
    if (!next && property->type()) next = sharedInstance(*property->type());
    if (!next) return {};
    style = styleForObjectPropertyName(style, next, name);
    object = next;
    if (!style) return {};
  }
  return style;
}
Dictionary QWTableViewCellController::styleForViewWithKeyPathDefaultStyle(const String& keyPath,
                                                                          TextStyle defaultStyle) {
  static const auto& plain =
      *new Dictionary(textStyleOf(UIFont::systemFontOfSize(UIFont::systemFontSize()), NSTextAlignmentLeft));
  auto label = as<UILabel>(valueForKeyPath(textOf(keyPath)));
  auto rowStyle = label ? nullptr : controllerStyle();
  auto sheet = rowStyle ? styleAlong(keyPath, this, rowStyle) : nullptr;
  auto& baseStyle = defaultStyle ? defaultStyle : plain;
  if (!label && !sheet) return baseStyle;  // not copied, because many rows share it
  auto style = make<NSMutableDictionary>(baseStyle);
  label ? readLabel(*label, style) : readSheet(sheet, style);
  return style;
}

CGSize QWTableViewCellController::sizeForTextWithStyleConstraintToWidth(const String& text, TextStyle style,
                                                                        CGFloat width) const {
  if (!isPresent(text) || !style) return {};
  auto lines = numberIn(style, QWDynamicLayoutNumberOfLines);
  auto maximumHeight = lines > 0 ? std::ceil(CGFloat(lines) * lineHeight(style)) : DBL_MAX;
  auto mode = NSLineBreakMode(numberIn(style, QWDynamicLayoutLineBreakMode));
  return QWStringHelper::sizeForTextFontConstrainedToSizeLineBreakMode(text, fontIn(style), {width, maximumHeight},
                                                                       mode);
}
