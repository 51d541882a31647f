// The nodes of views that have a size of their own from what they show: texts, images, buttons.
#pragma once
#include "framework/Classes/Layout/UIView+QWLayout.h"
#include "platform/UIKit/Text/UILabel.h"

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

 protected:
  CGSize contentSize(CGSize inner) override;
  virtual CGSize textSize(CGFloat width);

 private:
  // The last sizes of a text. Most changes of the tree leave it as it is.
  struct Known {
    std::string text;
    Ref<NSAttributedString> attributed;
    Ref<UIFont> font;
    NSLineBreakMode mode;
    uint64_t lines;
    CGFloat widest;  // of the widths in which it is set like this
    CGSize size;
  };
  Known known_[2];
  int next_ = 0;
};

// The largest size of the ratio (width over height) within both lengths, in whole points.
CGSize QWSizeThatFitsRatio(CGFloat width, CGFloat height, CGFloat ratio);
