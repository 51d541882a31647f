// Shows text that can't be edited.
#pragma once
#include <optional>

#include "platform/Graphics/TextLayout.h"
#include "platform/UIKit/Views/UIView.h"

// Older names of the types and values for text alignment and line breaks.
using UITextAlignment = NSTextAlignment;
inline constexpr UITextAlignment UITextAlignmentLeft = NSTextAlignmentLeft,
                                 UITextAlignmentCenter = NSTextAlignmentCenter,
                                 UITextAlignmentRight = NSTextAlignmentRight;
using UILineBreakMode = NSLineBreakMode;
inline constexpr UILineBreakMode UILineBreakModeWordWrap = NSLineBreakByWordWrapping,
                                 UILineBreakModeCharacterWrap = NSLineBreakByCharWrapping,
                                 UILineBreakModeClip = NSLineBreakByClipping,
                                 UILineBreakModeHeadTruncation = NSLineBreakByTruncatingHead,
                                 UILineBreakModeTailTruncation = NSLineBreakByTruncatingTail,
                                 UILineBreakModeMiddleTruncation = NSLineBreakByTruncatingMiddle;

enum UIBaselineAdjustment : int64_t {
  UIBaselineAdjustmentAlignBaselines,
  UIBaselineAdjustmentAlignCenters,
  UIBaselineAdjustmentNone
};

class UILabel : public UIView {
  OBJECT(UILabel, UIView)
  UILabel();
  void init(CGRect frame) override;

  // `attributedText` contains its own fonts and colors. Setting one of the two texts replaces the other.
  ACCESSORS(String, text, setText, Copy)
  ACCESSORS(Ref<NSAttributedString>, attributedText, setAttributedText, Copy)
  ACCESSORS(Ref<UIFont>, font, setFont)
  PROPERTY(Ref<UIColor>, textColor, setTextColor)
  PROPERTY(Ref<UIColor>, highlightedTextColor, setHighlightedTextColor)
  PROPERTY(Ref<UIColor>, shadowColor, setShadowColor)
  PROPERTY(CGSize, shadowOffset, setShadowOffset)
  ACCESSORS(bool, highlighted, setHighlighted)
  PROPERTY(bool, enabled, setEnabled)

  PROPERTY(NSTextAlignment, textAlignment, setTextAlignment)
  PROPERTY(NSLineBreakMode, lineBreakMode, setLineBreakMode)
  PROPERTY(int64_t, numberOfLines, setNumberOfLines)  // the maximum; 0 means any number
  // A single line that is too long can be drawn in a smaller font. `baselineAdjustment` determines its vertical
  // position then.
  PROPERTY(bool, adjustsFontSizeToFitWidth, setAdjustsFontSizeToFitWidth)
  PROPERTY(CGFloat, minimumScaleFactor, setMinimumScaleFactor)
  PROPERTY(UIBaselineAdjustment, baselineAdjustment, setBaselineAdjustment)

  CGSize sizeThatFits(CGSize size) const override;
  virtual void drawTextInRect(CGRect rect);
  void drawRect(CGRect rect) override { drawTextInRect(rect); }
  void layoutSubviews() override;

 protected:
  void updateAppearance() override;

 private:
  TextLayout layOutText(const Ref<UIFont>& font, CGSize size) const;
  Ref<UIFont> fontForWidth(CGFloat width) const;

  String text_;
  Ref<NSAttributedString> attributedText_;
  Ref<UIFont> font_;
  bool highlighted_ = false;
  struct DrawnText {
    CGSize size;
    Ref<UIFont> font;
    TextLayout lines;
  };
  std::optional<DrawnText> drawnText_;  // the layout that was drawn last
};

EXCHANGEABLE(&UILabel::setText)
EXCHANGEABLE(&UILabel::setAttributedText)
EXCHANGEABLE(&UILabel::setFont)
EXCHANGEABLE(&UILabel::setHighlighted)
