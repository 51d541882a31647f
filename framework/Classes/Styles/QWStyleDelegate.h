// Whoever has a view styled may decide what depends on its place: a row on that among the other rows, mostly.
//
// Each question is asked only where the style leaves it open.
#pragma once
#include "framework/Classes/Styles/NSMutableDictionary+QWViewStyle.h"
#include "framework/Classes/Styles/QWStyleView.h"

class QWClassPropertyDescriptor;

int64_t borderLocationOf(QWViewBorderStyle style);  // the sides that it names

class QWStyleDelegate {
 public:
  using View = const Ref<QWStyleView>&;
  using Style = const MutableDictionary&;
  virtual uint64_t viewCornerStyleWithStyle(View, Style) { return QWStyleViewCornerTypeNone; }
  virtual int64_t viewBorderStyleWithStyle(View, Style style) { return borderLocationOf(borderStyle(style)); }
  virtual int64_t viewSeparatorStyleWithStyle(View, Style) { return QWStyleViewSeparatorLocationNone; }
  virtual Ref<UIColor> separatorColorForViewWithStyle(View, Style) { return {}; }
  // Whether a property that holds a view gets a new one, which shows the style.
  virtual bool objectShouldReplaceViewWithDescriptorWithStyle(const Object&, const QWClassPropertyDescriptor&, Style) {
    return false;
  }

 protected:
  ~QWStyleDelegate() = default;
};
