// Shows a text that is only read.
#pragma once
#include <optional>

#include "platform/Graphics/TextLayout.h"
#include "platform/UIKit/Views/UIView.h"

// The older names of the same values.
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

  // A text with attributes brings its own fonts and colours; either of the two takes the other's place.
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
  PROPERTY(int64_t, numberOfLines, setNumberOfLines)  // at most; 0 for any
  // One line that is too long may be set smaller, and then sits as the adjustment says.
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
  std::optional<DrawnText> drawnText_;  // as it was drawn last
};

EXCHANGEABLE(&UILabel::setText)
EXCHANGEABLE(&UILabel::setAttributedText)
EXCHANGEABLE(&UILabel::setFont)
EXCHANGEABLE(&UILabel::setHighlighted)
