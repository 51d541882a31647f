// Calculates the frames of a row's labels.
#include <algorithm>
#include <cmath>

#include "framework/Classes/UI/Public/Table/TableViewCellController/Additions/Layout/TextStyle.h"
#include "platform/UIKit/Device/UIDevice.h"
#include "platform/UIKit/Views/UILabel.h"

static bool isOneLine(CGSize size, CGFloat line) { return size.height > 0 && size.height <= std::ceil(line); }

// ---- QWTableViewCellStyleIPadForm

CGRect QWTableViewCellController::value3TextFrameUsing(const Contents& contents) const {
  auto width = contentViewWidth(), valueWidth = width * componentsRatio();
  auto availableWidth = width - valueWidth - horizontalSpace();
  auto insets = contentInsets();
  auto size = sizeForTextWithStyleConstraintToWidth(contents.text, contents.textStyle, availableWidth);
  auto value = sizeForTextWithStyleConstraintToWidth(contents.detailText, contents.detailTextStyle, valueWidth);
  auto line = lineHeight(contents.textStyle), valueLine = lineHeight(contents.detailTextStyle);
  bool areBothOneLine = isOneLine(size, line) && isOneLine(value, valueLine);
  auto height = std::max(areBothOneLine ? std::max(line, valueLine) : size.height, line);
  auto y = isTablet() ? insets.top : (insets.top + insets.bottom) / 2;
  auto freeWidth = availableWidth - size.width;
  auto alignment = numberIn(contents.textStyle, QWDynamicLayoutTextAlignment);
  auto x = alignment == NSTextAlignmentRight ? freeWidth : alignment == NSTextAlignmentLeft ? 0 : freeWidth / 2;
  return CGRectIntegral({{insets.left + x, y}, {size.width, height}});
}
CGRect QWTableViewCellController::value3DetailFrameUsing(const Contents& contents) const {
  auto text = value3TextFrameUsing(contents);
  auto insets = contentInsets();
  auto availableWidth = contentViewWidth() * componentsRatio() - insets.right - horizontalSpace();
  auto size = sizeForTextWithStyleConstraintToWidth(contents.detailText, contents.detailTextStyle, availableWidth);
  auto baselineShift = (lineHeight(contents.textStyle) - lineHeight(contents.detailTextStyle)) / 2;
  auto y = insets.top + (!isTablet() && text.size.height > 0 ? baselineShift : 0);
  return CGRectIntegral(
      {{CGRectGetMaxX(text) + horizontalSpace(), y}, {std::min(size.width, availableWidth), size.height}});
}

// ---- QWTableViewCellStyleIPhoneForm

CGRect QWTableViewCellController::propertyGridTextFrameUsing(const Contents& contents) const {
  if (!isPresent(contents.text)) return {};
  auto width = contentViewWidth();
  auto insets = contentInsets();
  auto availableWidth = contents.detailText ? width - width * componentsRatio() - insets.left - horizontalSpace()
                                            : width - insets.left - insets.right;
  auto size = sizeForTextWithStyleConstraintToWidth(contents.text, contents.textStyle, availableWidth);
  return CGRectIntegral({{insets.left, insets.top}, size});
}
CGRect QWTableViewCellController::propertyGridDetailFrameUsing(const Contents& contents) const {
  auto insets = contentInsets();
  auto width = contentViewWidth();
  auto heightForWidth = [&](CGFloat availableWidth) {
    return sizeForTextWithStyleConstraintToWidth(contents.detailText, contents.detailTextStyle, availableWidth).height;
  };
  if (isPresent(contents.text)) {
    auto text = propertyGridTextFrameUsing(contents);
    auto x = CGRectGetMaxX(text) + horizontalSpace(), availableWidth = width - insets.right - x;
    if (availableWidth <= 0) return {};
    auto height = heightForWidth(availableWidth);
    return CGRectIntegral({{x, std::max(CGRectGetMidY(text) - height / 2, insets.top)}, {availableWidth, height}});
  }
  auto availableWidth = width - insets.left - insets.right;
  bool wraps = isPresent(contents.detailText) && numberIn(contents.detailTextStyle, QWDynamicLayoutNumberOfLines) != 1;
  return CGRectIntegral({{insets.left, insets.top},
                         {availableWidth, wraps ? heightForWidth(availableWidth) : lineHeight(contents.textStyle)}});
}

// ---- QWTableViewCellStyleSubtitle2

CGFloat QWTableViewCellController::subtitleLeftEdge(const Contents& contents) const {
  constexpr CGFloat indentationWidth = 10;  // the cell indents its image by the same width
  auto left = contentInsets().left + CGFloat(indentationLevel()) * indentationWidth;
  return contents.image ? left + contents.image->size().width + horizontalSpace() : left;
}
CGRect QWTableViewCellController::subtitleTextFrameUsing(const Contents& contents) const {
  auto insets = contentInsets();
  auto x = subtitleLeftEdge(contents);
  auto width = contentViewWidth() - x - insets.right;
  if (!isPresent(contents.text)) return {{x, insets.top}, {width, 0}};
  auto heightForWidth = [&](const String& text, TextStyle style) {
    return sizeForTextWithStyleConstraintToWidth(text, style, width).height;
  };
  auto height = heightForWidth(contents.text, contents.textStyle);
  auto y = insets.top;
  if (contents.image) {  // centres the texts beside a higher image
    auto textsHeight = height + verticalSpace() + heightForWidth(contents.detailText, contents.detailTextStyle);
    y += std::max(0.0, (contents.image->size().height - textsHeight) / 2);
  }
  return CGRectIntegral({{x, y}, {width, height}});
}
CGRect QWTableViewCellController::subtitleDetailFrameUsing(const Contents& contents, CGRect textFrame) const {
  auto insets = contentInsets();
  auto x = subtitleLeftEdge(contents);
  auto width = contentViewWidth() - x - insets.right;
  CGRect frame{{x, CGRectGetMaxY(textFrame)}, {width, 0}};
  if (isPresent(contents.detailText)) {
    frame.size.height =
        sizeForTextWithStyleConstraintToWidth(contents.detailText, contents.detailTextStyle, width).height;
    if (textFrame.size.height > 0) frame.origin.y += verticalSpace();
  }
  return CGRectIntegral(frame);
}

// ---- layout of the cell

QWTableViewCellController::Frames QWTableViewCellController::labelFrames(const Contents& contents) const {
  switch (cellStyle()) {
    case QWTableViewCellStyleIPadForm: return {value3TextFrameUsing(contents), value3DetailFrameUsing(contents)};
    case QWTableViewCellStyleIPhoneForm:
      return {propertyGridTextFrameUsing(contents), propertyGridDetailFrameUsing(contents)};
    case QWTableViewCellStyleSubtitle2: {
      auto text = subtitleTextFrameUsing(contents);
      return {text, subtitleDetailFrameUsing(contents, text)};
    }
    default: return {};
  }
}

static bool measuresTexts(QWTableViewCellStyle style) {
  return style >= QWTableViewCellStyleIPadForm && style <= QWTableViewCellStyleSubtitle2;
}
static void setLabelFrame(const Ref<UILabel>& label, CGRect frame, UIViewAutoresizing resizing) {
  if (!label) return;
  label->setAutoresizingMask(resizing);
  label->setFrame(frame);
}
void QWTableViewCellController::performLayout() {
  auto cell = tableViewCell();
  auto style = cellStyle();
  if (!cell || !measuresTexts(style)) return;
  auto frames = labelFrames({text(), textStyle(), detailText(), detailTextStyle(), image()});
  auto resizing = UIViewAutoresizingNone;
  if (style == QWTableViewCellStyleIPadForm && !isTablet())
    resizing = UIViewAutoresizingFlexibleTopMargin | UIViewAutoresizingFlexibleBottomMargin;
  if (style == QWTableViewCellStyleSubtitle2 && centresTextsVertically()) {
    auto insets = contentInsets();
    auto availableHeight = cell->contentView()->bounds().size.height - insets.top - insets.bottom;
    auto height = CGRectGetMaxY(frames.detail) - frames.text.origin.y;
    auto offset = std::max(0.0, insets.top + (availableHeight - height) / 2 - frames.text.origin.y);
    for (auto frame : {&frames.text, &frames.detail}) *frame = CGRectIntegral(CGRectOffset(*frame, 0, offset));
  }
  if (style == QWTableViewCellStyleIPhoneForm && image()) {  // the cell may have scaled the image
    auto imageWidth = CGRectGetMaxX(cell->imageView()->frame()) + horizontalSpace() - contentInsets().left;
    frames.text.origin.x += imageWidth;
    frames.detail.origin.x += imageWidth;
    frames.detail.size.width = std::max(0.0, frames.detail.size.width - imageWidth);
  }
  setLabelFrame(cell->textLabel(), frames.text, resizing);
  setLabelFrame(cell->detailTextLabel(), frames.detail, resizing);
}
