// Decides about the parts of a view's style that depend on the view's position, such as the rounded corners of the
// first and last row of a section.
//
// While a style is applied, the functions for corners, borders and separators are only called if the style doesn't
// define these itself.
#pragma once
#include "framework/Classes/Styles/NSMutableDictionary+QWViewStyle.h"
#include "framework/Classes/Styles/QWStyleView.h"

class QWClassPropertyDescriptor;

int64_t borderLocationOf(QWViewBorderStyle style);  // converts style flags to sides of a QWStyleView

class QWStyleDelegate {
 public:
  using View = const Ref<QWStyleView>&;
  using Style = const MutableDictionary&;
  virtual uint64_t viewCornerStyleWithStyle(View, Style) { return QWStyleViewCornerTypeNone; }
  virtual int64_t viewBorderStyleWithStyle(View, Style style) { return borderLocationOf(borderStyle(style)); }
  virtual int64_t viewSeparatorStyleWithStyle(View, Style) { return QWStyleViewSeparatorLocationNone; }
  virtual Ref<UIColor> separatorColorForViewWithStyle(View, Style) { return {}; }
  // Returns whether the view in a property is replaced with a new QWStyleView that draws the style.
  virtual bool objectShouldReplaceViewWithDescriptorWithStyle(const Object&, const QWClassPropertyDescriptor&, Style) {
    return false;
  }

 protected:
  ~QWStyleDelegate() = default;
};
