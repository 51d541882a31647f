// Where the texts of a row go.
#include <algorithm>
#include <cmath>

#include "framework/Classes/UI/Public/Table/TableViewCellController/Additions/Layout/TextStyle.h"
#include "platform/UIKit/Device/UIDevice.h"
#include "platform/UIKit/Views/UILabel.h"

static bool isOneLine(CGSize size, CGFloat line) { return size.height > 0 && size.height <= std::ceil(line); }

// ---- the tablet's form

CGRect QWTableViewCellController::value3TextFrameUsing(const Contents& shown) const {
  auto width = contentViewWidth(), forValue = width * componentsRatio();
  auto room = width - forValue - horizontalSpace();
  auto insets = contentInsets();
  auto size = sizeForTextWithStyleConstraintToWidth(shown.text, shown.textStyle, room);
  auto value = sizeForTextWithStyleConstraintToWidth(shown.detailText, shown.detailTextStyle, forValue);
  auto line = lineHeight(shown.textStyle), valueLine = lineHeight(shown.detailTextStyle);
  bool isLevel = isOneLine(size, line) && isOneLine(value, valueLine);
  auto height = std::max(isLevel ? std::max(line, valueLine) : size.height, line);
  auto y = isTablet() ? insets.top : (insets.top + insets.bottom) / 2;
  auto spare = room - size.width;
  auto alignment = numberIn(shown.textStyle, QWDynamicLayoutTextAlignment);
  auto x = alignment == NSTextAlignmentRight ? spare : alignment == NSTextAlignmentLeft ? 0 : spare / 2;
  return CGRectIntegral({{insets.left + x, y}, {size.width, height}});
}
CGRect QWTableViewCellController::value3DetailFrameUsing(const Contents& shown) const {
  auto text = value3TextFrameUsing(shown);
  auto insets = contentInsets();
  auto room = contentViewWidth() * componentsRatio() - insets.right - horizontalSpace();
  auto size = sizeForTextWithStyleConstraintToWidth(shown.detailText, shown.detailTextStyle, room);
  auto lower = (lineHeight(shown.textStyle) - lineHeight(shown.detailTextStyle)) / 2;
  auto y = insets.top + (!isTablet() && text.size.height > 0 ? lower : 0);
  return CGRectIntegral({{CGRectGetMaxX(text) + horizontalSpace(), y}, {std::min(size.width, room), size.height}});
}

// ---- the phone's form

CGRect QWTableViewCellController::propertyGridTextFrameUsing(const Contents& shown) const {
  if (!isPresent(shown.text)) return {};
  auto width = contentViewWidth();
  auto insets = contentInsets();
  auto room = shown.detailText ? width - width * componentsRatio() - insets.left - horizontalSpace()
                               : width - insets.left - insets.right;
  auto size = sizeForTextWithStyleConstraintToWidth(shown.text, shown.textStyle, room);
  return CGRectIntegral({{insets.left, insets.top}, size});
}
CGRect QWTableViewCellController::propertyGridDetailFrameUsing(const Contents& shown) const {
  auto insets = contentInsets();
  auto width = contentViewWidth();
  auto measured = [&](CGFloat room) {
    return sizeForTextWithStyleConstraintToWidth(shown.detailText, shown.detailTextStyle, room).height;
  };
  if (isPresent(shown.text)) {
    auto text = propertyGridTextFrameUsing(shown);
    auto x = CGRectGetMaxX(text) + horizontalSpace(), room = width - insets.right - x;
    if (room <= 0) return {};
    auto height = measured(room);
    return CGRectIntegral({{x, std::max(CGRectGetMidY(text) - height / 2, insets.top)}, {room, height}});
  }
  auto room = width - insets.left - insets.right;
  bool wraps = isPresent(shown.detailText) && numberIn(shown.detailTextStyle, QWDynamicLayoutNumberOfLines) != 1;
  return CGRectIntegral({{insets.left, insets.top}, {room, wraps ? measured(room) : lineHeight(shown.textStyle)}});
}

// ---- text and detail below one another

CGFloat QWTableViewCellController::subtitleLeftEdge(const Contents& shown) const {
  constexpr CGFloat step = 10;  // as the cell indents the image
  auto left = contentInsets().left + CGFloat(indentationLevel()) * step;
  return shown.image ? left + shown.image->size().width + horizontalSpace() : left;
}
CGRect QWTableViewCellController::subtitleTextFrameUsing(const Contents& shown) const {
  auto insets = contentInsets();
  auto x = subtitleLeftEdge(shown);
  auto width = contentViewWidth() - x - insets.right;
  if (!isPresent(shown.text)) return {{x, insets.top}, {width, 0}};
  auto measured = [&](const String& text, TextStyle style) {
    return sizeForTextWithStyleConstraintToWidth(text, style, width).height;
  };
  auto height = measured(shown.text, shown.textStyle);
  auto y = insets.top;
  if (shown.image) {  // beside the middle of a higher image
    auto all = height + verticalSpace() + measured(shown.detailText, shown.detailTextStyle);
    y += std::max(0.0, (shown.image->size().height - all) / 2);
  }
  return CGRectIntegral({{x, y}, {width, height}});
}
CGRect QWTableViewCellController::subtitleDetailFrameUsing(const Contents& shown, CGRect textFrame) const {
  auto insets = contentInsets();
  auto x = subtitleLeftEdge(shown);
  auto width = contentViewWidth() - x - insets.right;
  CGRect frame{{x, CGRectGetMaxY(textFrame)}, {width, 0}};
  if (isPresent(shown.detailText)) {
    frame.size.height = sizeForTextWithStyleConstraintToWidth(shown.detailText, shown.detailTextStyle, width).height;
    if (textFrame.size.height > 0) frame.origin.y += verticalSpace();
  }
  return CGRectIntegral(frame);
}

// ---- in its cell

QWTableViewCellController::Frames QWTableViewCellController::labelFrames(const Contents& shown) const {
  switch (cellStyle()) {
    case QWTableViewCellStyleIPadForm: return {value3TextFrameUsing(shown), value3DetailFrameUsing(shown)};
    case QWTableViewCellStyleIPhoneForm:
      return {propertyGridTextFrameUsing(shown), propertyGridDetailFrameUsing(shown)};
    case QWTableViewCellStyleSubtitle2: {
      auto text = subtitleTextFrameUsing(shown);
      return {text, subtitleDetailFrameUsing(shown, text)};
    }
    default: return {};
  }
}

static bool measuresTexts(QWTableViewCellStyle style) {
  return style >= QWTableViewCellStyleIPadForm && style <= QWTableViewCellStyleSubtitle2;
}
static void put(const Ref<UILabel>& label, CGRect frame, UIViewAutoresizing resizing) {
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
    auto room = cell->contentView()->bounds().size.height - insets.top - insets.bottom;
    auto height = CGRectGetMaxY(frames.detail) - frames.text.origin.y;
    auto down = std::max(0.0, insets.top + (room - height) / 2 - frames.text.origin.y);
    for (auto frame : {&frames.text, &frames.detail}) *frame = CGRectIntegral(CGRectOffset(*frame, 0, down));
  }
  if (style == QWTableViewCellStyleIPhoneForm && image()) {  // which is as large as the cell lets it be
    auto right = CGRectGetMaxX(cell->imageView()->frame()) + horizontalSpace() - contentInsets().left;
    frames.text.origin.x += right;
    frames.detail.origin.x += right;
    frames.detail.size.width = std::max(0.0, frames.detail.size.width - right);
  }
  put(cell->textLabel(), frames.text, resizing);
  put(cell->detailTextLabel(), frames.detail, resizing);
}
