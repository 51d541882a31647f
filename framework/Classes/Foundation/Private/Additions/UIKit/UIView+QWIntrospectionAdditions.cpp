#include "framework/Classes/Foundation/Private/Additions/Children.h"
#include "framework/Classes/Foundation/Private/Additions/PropertyAdditions.h"
#include "framework/Classes/Foundation/Public/Runtime/NSObject+QWRuntime.h"
#include "platform/UIKit/Controllers/UIViewController.h"

// ---- properties whose type or order is fixed here: they are set in this order

using Descriptor = QWClassPropertyDescriptor;

template <class T>
static Object structure(const char* property, const char* name) {
  return Descriptor::structDescriptorForPropertyNamedStructNameStructEncodingStructSizeReadOnly(
      property, name, Boxed<T>::encoding, sizeof(T), false);
}
template <class T>
static Object object(const char* property, QWClassPropertyDescriptorAssignementType assignment, bool readOnly) {
  return Descriptor::classDescriptorForPropertyNamedWithClassAssignmentReadOnly(property, &T::theClass(), assignment,
                                                                                readOnly);
}
static Object boolean(const char* property) {
  return Descriptor::boolDescriptorForPropertyNamedReadOnly(property, false);
}
static Object decimal(const char* property) {
  return Descriptor::floatDescriptorForPropertyNamedReadOnly(property, false);
}
static Object integer(const char* property) {
  return Descriptor::intDescriptorForPropertyNamedReadOnly(property, false);
}

static Array propertiesOfViews(Class&) {
  return arrayOf(object<UIColor>("backgroundColor", QWClassPropertyDescriptorAssignementTypeCopy, false),
                 object<NSMutableDictionary>("appliedStyle", QWClassPropertyDescriptorAssignementTypeRetain, true),
                 structure<CGRect>("bounds", "CGRect"), structure<CGPoint>("center", "CGPoint"),
                 object<NSArray>("subviews", QWClassPropertyDescriptorAssignementTypeCopy, true),
                 boolean("clearsContextBeforeDrawing"), boolean("clipsToBounds"), boolean("hidden"), decimal("alpha"),
                 integer("contentMode"), decimal("contentScaleFactor"), structure<CGRect>("contentStretch", "CGRect"),
                 structure<CGRect>("frame", "CGRect"), structure<CGAffineTransform>("transform", "CGAffineTransform"),
                 integer("autoresizingMask"));
}
static Array propertiesOfControllers(Class&) { return arrayOf(boolean("editing")); }

// ---- subviews and labels

using Subviews = Children<UIView, &UIView::subviews, &UIView::addSubview, &UIView::insertSubviewAtIndex,
                          &UIView::removeFromSuperview>;

// Combinations of the platform's constants, for style sheets.
static constexpr int UIViewAutoresizingFlexibleAll = 63, UIViewAutoresizingFlexibleSize = 18,
                     UIViewAutoresizingFlexibleAllMargins = 45, UIViewAutoresizingFlexibleHorizontalMargins = 5,
                     UIViewAutoresizingFlexibleVerticalMargins = 40;

void (*const contentModes)(QWPropertyExtendedAttributes&) =
    LABELS(UIViewContentMode, UIViewContentModeScaleToFill, UIViewContentModeScaleAspectFit,
           UIViewContentModeScaleAspectFill, UIViewContentModeRedraw, UIViewContentModeCenter, UIViewContentModeTop,
           UIViewContentModeBottom, UIViewContentModeLeft, UIViewContentModeRight, UIViewContentModeTopLeft,
           UIViewContentModeTopRight, UIViewContentModeBottomLeft, UIViewContentModeBottomRight);

[[maybe_unused]] static const bool extended =
    UIViewController::theClass().extend(
        {additionalClassPropertyDescriptors.implementedBy<propertiesOfControllers>()}) &&
    UIView::theClass().extend({
        additionalClassPropertyDescriptors.implementedBy<propertiesOfViews>(),
        operation<Subviews::insertObjectsAtIndexes>("insertSubviewsObjects:atIndexes:"),
        operation<Subviews::removeObjectsAtIndexes>("removeSubviewsObjectsAtIndexes:"),
        operation<Subviews::removeAllObjects>("removeAllSubviewsObjects"),
        operation<Subviews::replace>("setSubviews:"),
    }) &&
    describe<UIView>({
        {"subviews", holds<UIView>},
        {"autoresizingMask",
         BIT_LABELS(UIViewAutoresizing, UIViewAutoresizingNone, UIViewAutoresizingFlexibleLeftMargin,
                    UIViewAutoresizingFlexibleWidth, UIViewAutoresizingFlexibleRightMargin,
                    UIViewAutoresizingFlexibleTopMargin, UIViewAutoresizingFlexibleHeight,
                    UIViewAutoresizingFlexibleBottomMargin, UIViewAutoresizingFlexibleAll,
                    UIViewAutoresizingFlexibleSize, UIViewAutoresizingFlexibleAllMargins,
                    UIViewAutoresizingFlexibleHorizontalMargins, UIViewAutoresizingFlexibleVerticalMargins)},
        {"contentMode", contentModes},
    });
