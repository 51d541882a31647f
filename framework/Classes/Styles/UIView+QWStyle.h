// Applies styles to views. What a plain view can't show, such as round corners, is drawn by a QWStyleView behind its
// content.
#pragma once
#include "framework/Classes/Styles/NSObject+QWStyle.h"
#include "framework/Classes/Styles/QWStyleDelegate.h"

// What a class does with a style for one of its views. False: the view has been styled in this pass already.
inline constexpr Open<bool(Class&, const MutableDictionary&, const Ref<UIView>&, const AppliedStack&,
                           const Ref<QWStyleDelegate>&)>
    applyStyleToViewAppliedStackDelegate{"applyStyle:toView:appliedStack:delegate:"};

// Finds the view's style in another one, as that of a property where a name is given, and applies it.
MutableDictionary applyStylePropertyName(const Ref<UIView>& view, const MutableDictionary& style,
                                         const String& propertyName);
bool applyStyleToViewPropertyNameAppliedStack(const MutableDictionary& style, const Ref<UIView>& view,
                                              const String& propertyName, const AppliedStack& applied);

// Whether the style needs a view of its own to be drawn. The view may still be missing.
bool needSubViewForView(const MutableDictionary& style, const Ref<UIView>& view);
Ref<QWStyleView> gradientView(const Ref<UIView>& view);  // the view itself, or the one that draws its background

// The named views in a view, and itself, by their names.
void populateViewDictionaryForVisualFormat(const Ref<UIView>& view, const MutableDictionary& views);
