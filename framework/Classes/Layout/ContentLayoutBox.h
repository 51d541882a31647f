// Layout boxes for views whose content determines their size: labels, image views, buttons and pickers.
#pragma once
#include "framework/Classes/Layout/UIView+QWLayout.h"
#include "platform/UIKit/Views/UILabel.h"

// The base of boxes that prefer the size of their content, limited to the available size.
class ContentLayoutBox : public ViewLayoutBox {
 public:
  using ViewLayoutBox::ViewLayoutBox;

 protected:
  CGSize measure(CGSize constraint) override;
  virtual CGSize contentSize(CGSize inner) = 0;
};

class LabelLayoutBox : public ContentLayoutBox {
 public:
  using ContentLayoutBox::ContentLayoutBox;
  CGSize smallestSize() const override;

 protected:
  CGSize contentSize(CGSize inner) override;
  virtual CGSize textSize(CGFloat width);

 private:
  // The text and style of the last measurement. If they are unchanged at the next measurement, the cached sizes and
  // line breaks are used again.
  struct Text {
    std::string text;
    Ref<NSAttributedString> attributed;
    Ref<UIFont> font;
    NSLineBreakMode mode;
    int64_t numberOfLines;
  };
  bool matchesMeasuredText(const String& text, const Ref<NSAttributedString>& attributed) const;
  CGSize measureText(const String& text, CGFloat width);
  UILabel& label() const { return static_cast<UILabel&>(view()); }

  CGFloat textWidth_ = 0;
  std::optional<Text> measuredText_;
  std::optional<TextLayout> textLayout_;
  struct CachedSize {
    CGFloat widest = -1;  // the size is the same for all available widths from `size.width` to this one
    CGSize size;
  };
  CachedSize cachedSizes_[2];
  int nextCacheIndex_ = 0;
};

// Returns the largest size with this ratio (width divided by height) that fits into `width` and `height`, in whole
// points.
CGSize QWSizeThatFitsRatio(CGFloat width, CGFloat height, CGFloat ratio);
