// Applies styles to views. Effects that a plain view can't show, such as gradients, are drawn by a QWStyleView behind
// the view's content.
#pragma once
#include "framework/Classes/Styles/NSObject+QWStyle.h"
#include "framework/Classes/Styles/QWStyleDelegate.h"

// Applies a style to a view of the class. Classes can override this operation. Returns false if the view was already
// styled in this pass.
inline constexpr Open<bool(Class&, const MutableDictionary&, const Ref<UIView>&, const AppliedStack&,
                           const Ref<QWStyleDelegate>&)>
    applyStyleToViewAppliedStackDelegate{"applyStyle:toView:appliedStack:delegate:"};

// Finds the view's style in `style` or one of its parents, and applies it. With a property name, the view is looked up
// as the value of that property.
MutableDictionary applyStylePropertyName(const Ref<UIView>& view, const MutableDictionary& style,
                                         const String& propertyName);
bool applyStyleToViewPropertyNameAppliedStack(const MutableDictionary& style, const Ref<UIView>& view,
                                              const String& propertyName, const AppliedStack& applied);

// Returns whether the view needs a QWStyleView to show this style. `view` may be null.
bool needSubViewForView(const MutableDictionary& style, const Ref<UIView>& view);
// Returns the view itself if it is a QWStyleView, otherwise its first subview of that class, or null.
Ref<QWStyleView> gradientView(const Ref<UIView>& view);

// Adds the view and all views inside it to `views`, under their names. Views without a name are left out.
void populateViewDictionaryForVisualFormat(const Ref<UIView>& view, const MutableDictionary& views);
