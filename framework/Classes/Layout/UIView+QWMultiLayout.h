// Lets a view switch between several layouts of the same named views. Each layout refers to the views with a
// QWLayoutViewProxy. Views that the new layout contains move to their new positions. The others fade out until a layout
// contains them again.
//
//   layoutDescriptions(view)->addObject(wide);
//   setLayoutNamedAnimatedCompletion(view, "wide", true, nullptr);
#pragma once
#include "framework/Classes/Layout/QWLayoutDescription.h"

Ref<QWArrayCollection> layoutDescriptions(const Ref<UIView>& view);
void setLayoutDescriptions(const Ref<UIView>& view, const Ref<QWArrayCollection>& descriptions);
Ref<QWLayoutDescription> layoutDescriptionNamed(const Ref<UIView>& view, const String& name);
inline constexpr Attached<Ref<QWLayoutDescription>> currentLayout{"currentLayout"};

// Switches to a layout. The first layout of a view is never animated. `completion` runs at the end, or not at all if
// the layout is already the current one. With null or an unknown name, all named views fade out.
using LayoutCompletion = std::function<void()>;
void setLayoutAnimatedCompletion(const Ref<UIView>& view, const Ref<QWLayoutDescription>& layout, bool animated,
                                 const LayoutCompletion& completion);
void setLayoutNamedAnimatedCompletion(const Ref<UIView>& view, const String& name, bool animated,
                                      const LayoutCompletion& completion);
