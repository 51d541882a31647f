// A view may have several layouts and change between them. They arrange the same named views, for which each has
// stand-ins: those that a layout mentions move to their new places, the others fade out until another one wants them.
//
//   layoutDescriptions(view)->addObject(wide);
//   setLayoutNamedAnimatedCompletion(view, "wide", true, nullptr);
#pragma once
#include "framework/Classes/Layout/QWLayoutDescription.h"

Ref<QWArrayCollection> layoutDescriptions(const Ref<UIView>& view);
void setLayoutDescriptions(const Ref<UIView>& view, const Ref<QWArrayCollection>& descriptions);
Ref<QWLayoutDescription> layoutDescriptionNamed(const Ref<UIView>& view, const String& name);
inline constexpr Attached<Ref<QWLayoutDescription>> currentLayout{"currentLayout"};

// The first layout of a view is never animated. The completion runs at the end, unless the layout was the current one
// already. No layout, or one of an unknown name, leaves nothing to be seen.
using LayoutCompletion = std::function<void()>;
void setLayoutAnimatedCompletion(const Ref<UIView>& view, const Ref<QWLayoutDescription>& layout, bool animated,
                                 const LayoutCompletion& completion);
void setLayoutNamedAnimatedCompletion(const Ref<UIView>& view, const String& name, bool animated,
                                      const LayoutCompletion& completion);
