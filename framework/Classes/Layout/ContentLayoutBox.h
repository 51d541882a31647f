// The nodes of views that have a size of their own from what they show: texts, images, buttons.
#pragma once
#include "framework/Classes/Layout/UIView+QWLayout.h"
#include "platform/UIKit/Views/UILabel.h"

// Wants what its content takes, and never more than it is offered.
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
  CGSize leastSize() const override;

 protected:
  CGSize contentSize(CGSize inner) override;
  virtual CGSize textSize(CGFloat width);

 private:
  // What was measured last. Most changes of a tree leave a text as it is, and a text that is broken anew is measured
  // only once.
  struct Text {
    std::string text;
    Ref<NSAttributedString> attributed;
    Ref<UIFont> font;
    NSLineBreakMode mode;
    int64_t numberOfLines;
  };
  bool matchesMeasuredText(const String& text, const Ref<NSAttributedString>& attributed) const;
  CGSize measureLines(const String& text, CGFloat width);
  UILabel& label() const { return static_cast<UILabel&>(view()); }

  CGFloat textWidth_ = 0;
  std::optional<Text> measuredText_;
  std::optional<TextLayout> textLayout_;
  struct CachedSize {
    CGFloat widest = -1;  // of the widths in which it has this size
    CGSize size;
  };
  CachedSize cachedSizes_[2];
  int nextCacheIndex_ = 0;
};

// The largest size of the ratio (width over height) within both lengths, in whole points.
CGSize QWSizeThatFitsRatio(CGFloat width, CGFloat height, CGFloat ratio);
