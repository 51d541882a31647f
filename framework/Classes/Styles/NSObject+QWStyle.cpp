/*
 * Applies a style to an object and to the views that can be reached from it.
 * applySubViewsStyleAppliedStackDelegate runs the steps in order: the entries that match
 * properties, the views held in properties, then the subviews, each view with the style found for
 * it inside its parent's style. The set of applied objects keeps a pass from styling a view again,
 * and EntryBeingApplied stops entries whose new views lead back to the same entry. Converted
 * values that can be shared are kept in the prepared entries, so later objects skip the
 * conversion. An exception ends only the entry or property that caused it.
 */
#include <set>

#include "framework/Classes/Foundation/Private/UnknownNames.h"
#include "framework/Classes/Foundation/Public/CascadingTree/QWCascadingTreeItemFormat.h"
#include "framework/Classes/Foundation/Public/Conversion/StrictConversion.h"
#include "framework/Classes/Foundation/Public/Helpers/Looks/UIView+Factory.h"
#include "framework/Classes/Foundation/Public/Helpers/Objects/QWDebugLog.h"
#include "framework/Classes/Foundation/Public/Helpers/Text/TextParts.h"
#include "framework/Classes/Foundation/Public/Localization/QWLocalizedString.h"
#include "framework/Classes/Foundation/Public/Runtime/NSObject+QWRuntime.h"
#include "framework/Classes/Styles/NSMutableDictionary+QWStyleParsing.h"
#include "framework/Classes/Styles/NSObject+QWStyle.h"
#include "framework/Classes/Styles/PreparedStyle.h"
#include "framework/Classes/Styles/UIView+QWStyle.h"
#include "platform/Graphics/UIFont.h"
#include "platform/Runtime/WorkInProgress.h"
#include "platform/UIKit/Lists/UITableView.h"
#include "platform/UIKit/Lists/UITableViewCell.h"
#include "platform/UIKit/Views/UIWindow.h"

using Style = const MutableDictionary&;
using Delegate = const Ref<QWStyleDelegate>&;

// ---- the applied style

String appliedStylePath(const Object& object) {
  auto style = appliedStyle(*object);
  return style ? path(style) : String();
}
String appliedStyleDescription(const Object& object) {
  auto style = appliedStyle(*object);
  return cleanString(format("Path : %@ \nStyle : {\n%@\n}", appliedStylePath(object),
                            style ? lightStyleDescriptionWithIndentation(style, 1) : String()));
}

// ---- applying

MutableDictionary applyStyle(const Object& object, Style reference) {
  auto style = reference;  // a copy, because reloading the style sheet could replace the manager's reference
  // Views take a route of their own, and the style that it returns may differ from the one passed
  // in.
  if (auto view = as<UIView>(object)) return applyStylePropertyName(view, style, nullptr);
  // Each call starts with an empty set, so an object that was styled in an earlier pass can be
  // styled again.
  applyStyleToObjectAppliedStackDelegate(object->isa(), style, object, make<NSMutableSet>(), nullptr);
  return style;
}
// applyStyle uses the style it gets for an object that isn't a view as it stands, so the matching
// style must be looked up first. For a view, applyStylePropertyName receives the property name
// instead.
void findAndApplyStyleFromStylesheetPropertyName(const Object& object, Style style, const String& propertyName) {
  if (!style) return;
  if (auto view = as<UIView>(object))
    applyStylePropertyName(view, style, propertyName);
  else
    applyStyle(object, styleForObjectPropertyName(style, object, propertyName));
}

// The default for every class. It always reports success, unlike the implementations for bars,
// which return false if they refuse a style.
static bool applyToObject(Class&, Style style, const Object& object, const AppliedStack& applied, Delegate delegate) {
  applySubViewsStyleAppliedStackDelegate(object, style, applied, delegate);
  return true;
}
// Unless a class supplies its own, an object's style sheet is the style that was last applied to
// it.
static MutableDictionary defaultStylesheet(NSObject& object) { return appliedStyle(object); }

[[maybe_unused]] static const bool extended = NSObject::theClass().extend({
    property<appliedStyle>(),
    stylesheet.implementedBy<defaultStylesheet>(),
    applyStyleToObjectAppliedStackDelegate.implementedBy<applyToObject>(),
});

// ---- properties

static bool isViewProperty(const QWClassPropertyDescriptor& property) {
  // Properties without a class type, such as numbers, have a null type.
  return property.type() && property.type()->isKindOf(UIView::theClass());
}
// The current view in these properties isn't styled. Instead, a new view replaces it if the style or the delegate
// requires one.
static bool ignoresCurrentView(const Object& owner, const QWClassPropertyDescriptor& property) {
  return (is<UITableViewCell>(owner) && property.name()->isEqualToString("selectedBackgroundView")) ||
         (is<UITableView>(owner) && property.name()->isEqualToString("backgroundView"));
}

// Styles the views that have no style yet. A view with a non-empty style from an earlier pass
// keeps it and is only marked as applied, so this function can't be used to restyle views.
static void styleViews(const Array& views, Style style, const AppliedStack& applied, Delegate delegate) {
  auto isStyled = [](const Object& view) {
    // An empty style counts as none, so such a view gets another lookup.
    auto current = appliedStyle(*view);
    return current && !isEmpty(current);
  };
  for (auto& object : views) {
    auto view = as<UIView>(object);
    if (!view) continue;  // a list from a style sheet may contain any objects
    if (isStyled(view) || (applied && applied->containsObject(view))) {
      if (applied) applied->addObject(view);
    } else {
      // No property name is known for a plain list of views, so only the view itself can select
      // its style.
      auto viewStyle = styleForObjectPropertyName(style, view, nullptr);
      applyStyleToViewAppliedStackDelegate(view->isa(), viewStyle, view, applied, delegate);
    }
  }
}

namespace {
// An entry of a style whose views are being created. These views may find the same style and would create further views
// without end, so the entry is ignored until they are styled.
struct EntryBeingApplied {
  // Only compared by identity, never followed.
  const NSObject* value;
};
}  // namespace
static bool isBeingApplied(const Object& value) {
  // Numbers and strings are exempt: they describe no nested views, and one such object may serve
  // several entries, so finding it again proves no cycle.
  return !is<NSNumber>(value) && !is<NSString>(value) &&
         WorkInProgress<EntryBeingApplied>::find([&](auto& outer) { return outer.value == value.root(); });
}

// The subviews that a style has added to a view. They are removed when a style adds new ones.
static constexpr Attached<Array> viewsAddedByStyle{"viewsOfStyle"};

static void addSubviews(Style style, const Object& key, const Ref<UIView>& view, const AppliedStack& applied,
                        Delegate delegate) {
  // Without this, each new style would add its views to those of the previous one. A view that has
  // moved to another parent since then is left alone.
  if (auto previousViews = viewsAddedByStyle(*view))
    for (auto& subview : previousViews)
      if (auto previousView = as<UIView>(subview); previousView && previousView->superview() == view)
        previousView->removeFromSuperview();
  {
    // Marks the list while its views are created and styled, since one of them could find the same
    // style and ask for the list again. The mark ends with this block.
    WorkInProgress<EntryBeingApplied> now{{style->objectForKey(key).root()}};
    auto newViews = as<NSArray>(setObjectForKeyInProperty(style, key, make<QWProperty>(view, "subviews")));
    viewsAddedByStyle.set(*view, newViews);
    if (newViews) styleViews(newViews, style, applied, delegate);
  }
  // Handles the subviews that the style didn't create. The new ones that received a style above
  // are only marked here.
  styleViews(view->subviews(), style, applied, delegate);
}

// Creates a view for a property that is still null, from an entry such as "headerView" : { "@class" : "UILabel" }.
static void createViewForProperty(const QWClassPropertyDescriptor& property, Style style, Key key, const Object& object,
                                  const AppliedStack& applied, Delegate delegate) {
  // A read-only property couldn't take the new view.
  if (property.isReadOnly() || ignoresCurrentView(object, property)) return;
  auto description = as<NSMutableDictionary>(style->objectForKey(key));
  auto name = description ? as<NSString>(description["@class"]) : String();
  auto type = name ? Class::named(name) : nullptr;
  // The named class must fit the declared type: a UILabel fits a property of type UIView, but not
  // one of type UIButton. A view that is already there is never replaced.
  if (!type || !type->isKindOf(*property.type()) || object->valueForKeyPath(key)) return;
  auto view = viewWithFrame(*type, {{0, 0}, {100, 100}});
  if (!view) return;
  // Styled before it is set, so the owner's setter receives a finished view.
  applyStyleToViewAppliedStackDelegate(view->isa(), description, view, applied, delegate);
  object->setValueForKeyPath(view, key);
}

// Returns whether one converted value can be set on all objects with this style.
static bool canShareValue(const Object& value) {
  // Fonts can be shared although their class isn't in resourceTypes. Lists fail this test, which
  // matters because a view can have only one superview and each object needs views of its own.
  return value && (resourceTypes()->containsObject(&value->isa()) || is<UIFont>(value));
}

// The first object takes the long way through lookup and conversion. If the value can be shared,
// the entry then keeps the setter and the value, and later objects return at the first line. The
// try block surrounds the whole function, so a failing entry doesn't keep the others from being
// applied.
static void applyEntry(PreparedStyle::PropertyEntry& entry, Style style, const Object& object,
                       const AppliedStack& applied, Delegate delegate) try {
  if (entry.property) return void(entry.property->set(*object, entry.value));
  auto& key = entry.key;
  auto name = textOf(key);
  // The name may be a path through other objects, not only a property of this one.
  auto property = propertyDescriptorForKeyPath(object, name);
  if (!property) return;
  auto styleValue = style->objectForKey(key);
  // A dictionary for a read-only property, such as "navigationController", configures the object that is already there.
  bool isForExistingObject = property->isReadOnly() && is<NSDictionary>(styleValue);
  // While the property is null there is nothing to configure.
  if (isForExistingObject && !object->valueForKeyPath(name)) return;
  if (isBeingApplied(styleValue))
    return QWDebugLog(object, "'%@' of the style '%@' leads back to itself", key, path(style));
  // Needs more than setting a value, because the views of the previous style must be removed
  // first.
  if (auto view = as<UIView>(object); view && name == "subviews")
    return addSubviews(style, key, view, applied, delegate);

  // Stays until the function returns, so it covers the creation and the styling of nested views.
  WorkInProgress<EntryBeingApplied> now{{styleValue.root()}};
  if (isViewProperty(*property))
    createViewForProperty(*property, style, name, object, applied, delegate);
  else if (auto value = setObjectForKeyInProperty(style, key, make<QWProperty>(object, name)); canShareValue(value)) {
    // The setter is kept only if the object's own class has a property of this name. Otherwise it
    // stays null, and each object takes the long way.
    auto ownProperty = object->isa().property(name);
    // setObjectForKeyInProperty returns text before localization, but the short way sets this
    // value directly, so it must be localized here.
    entry.value = is<NSString>(value) ? QWLocalizedStringWithString(as<NSString>(value)) : value;
    entry.property = ownProperty && ownProperty->set ? ownProperty : nullptr;
  }
} catch (const UnreadableText& e) {
  logIgnoredEntry(style, textOf(entry.key), e);
} catch (const NSException& e) {
  QWDebugLog(object, "%@ : %@", entry.key, e.reason);
}

void applyEntriesToObject(Style style, const Object& object, const AppliedStack& applied, Delegate delegate,
                          const void* filterId, FunctionRef<bool(Key)> shouldApply) {
  if (!style || isEmpty(style)) return;
  auto entries = PreparedStyle::of(style).propertyEntries(object->isa(), filterId, shouldApply);
  // Iterates by reference, because applyEntry stores the converted value in the entry.
  for (auto& entry : *entries) applyEntry(entry, style, object, applied, delegate);
}

namespace {
// Collects the keys that have a meaning of their own for a class and must not be set as
// properties.
struct ReservedKeyWords {
  explicit ReservedKeyWords(Class& c) {
    auto reserved = make<NSMutableSet>();
    updateReservedKeyWords(c, *reserved);
    for (auto& word : reserved) words.insert(std::string(textOf(word)));
  }
  // std::less<> allows a search with a Key without creating a std::string for it.
  std::set<std::string, std::less<>> words;
};
}  // namespace

// Returns the property or key word that was probably meant by a misspelt key, or an empty key if none is similar.
static Key closestKnownKey(Key key, const Class& c, const ReservedKeyWords& reserved) {
  for (auto& word : reserved.words)
    if (isLikelyMisspelling(key, word)) return word;
  auto closest = similarPropertyName(c, key);
  // QWStyleView counts too, because replaceView can put one in place of another view, and its
  // properties are then valid in the style.
  return closest.empty() ? similarPropertyName(QWStyleView::theClass(), key) : closest;
}
// Logs a key that matches nothing but is similar to a known one. Other unknown keys are allowed, because they may be
// meant for another object with the same style.
static void logProbableMisspelling(Key key, const Class& c, const ReservedKeyWords& reserved, Style style) {
  // A nested dictionary counts as known, because it may be the style of another object.
  bool isKnown = c.property(key) || QWStyleView::theClass().property(key) || is<NSDictionary>(style->objectForKey(key));
  if (auto closest = isKnown ? Key(nullptr) : closestKnownKey(key, c, reserved); !closest.empty())
    NSLog("'%@' in the style '%@' sets nothing. Is '%@' meant?", key, path(style), closest);
}

void applyStyleByIntrospectionToObjectAppliedStackDelegate(Class& c, Style style, const Object& object,
                                                           const AppliedStack& applied, Delegate delegate) {
  // The words are collected once for each class, and their address identifies the filter that uses
  // them.
  auto& reserved = c.cached<ReservedKeyWords>(c);
  applyEntriesToObject(style, object, applied, delegate, &reserved, [&](Key key) {
    if (reserved.words.contains(key)) return false;
    logProbableMisspelling(key, c, reserved, style);
    return true;
  });
}

// ---- views

namespace {
// The properties of a class that hold views inside the object, but not properties such as `superview` and `window`.
struct InnerViewProperties {
  // Computed once for each class, so that styling many objects doesn't search the properties
  // again.
  explicit InnerViewProperties(Class& c) {
    for (auto& property : allViewsPropertyDescriptorsForClass(c))
      if (!pointsOutwards(*property) && !isExcluded(c, *property)) all.push_back(property);
  }
  // Following these would lead from a view up to its parents and style objects outside it.
  static bool pointsOutwards(const QWClassPropertyDescriptor& property) {
    return property.name()->isEqualToString("superview") || property.name()->isEqualToString("window");
  }
  static bool isExcluded(const Class& c, const QWClassPropertyDescriptor& property) {
    return (c.name() == "UITableHeaderFooterView" && property.type()->isKindOf(UITableView::theClass())) ||
           (c.name() == "QWCollectionCellController" && property.name()->isEqualToString("view"));
  }
  QWClassPropertyDescriptors all;
};
}  // namespace

static void logFoundStyle(Style found, const QWClassPropertyDescriptor& property, const Object& owner, Style style) {
  if (isEmpty(found))
    QWDebugLog(owner, "did not find style for view %@ in parent %@ with style %@", property.name(), owner, style);
  else
    QWDebugLog(owner, "found style %@ for view %@ in parent %@", found, property.name(), owner);
}

// Creates a view that can draw the style, and sets it as the property's value.
static Ref<UIView> replaceView(const Object& owner, const QWClassPropertyDescriptor& property,
                               const Ref<UIView>& view) {
  // The new view takes the size of the view it replaces, or of its owner. In a cell of 320 by 44,
  // a missing background becomes 320 by 44. If neither is a view, it gets 100 by 100.
  auto model = view ? view : as<UIView>(owner);
  auto newView = make<QWStyleView>(model ? model->bounds() : CGRect{{0, 0}, {100, 100}});
  owner->setValueForKey(newView, property.name());
  return newView;
}

// Finds the view and its style, creates or replaces the view where that is needed, and then styles
// it. A view whose current one is ignored is treated as missing.
static void styleViewOfProperty(const Object& owner, const QWClassPropertyDescriptor& property, Style style,
                                const AppliedStack& applied, Delegate delegate) try {
  auto view = ignoresCurrentView(owner, property) ? Ref<UIView>() : as<UIView>(owner->valueForKey(property.name()));
  auto viewStyle = styleForObjectPropertyName(style, view, property.name());
  if (QWStyleManager::logEnabled()) logFoundStyle(viewStyle, property, owner, style);

  // A view that already has a non-empty style is neither replaced nor styled again, only redrawn.
  if (auto currentStyle = view ? appliedStyle(*view) : MutableDictionary(); !currentStyle || isEmpty(currentStyle)) {
    // A missing view is created only if the style requires one, so most empty properties remain
    // null.
    bool isMissing = !view && needSubViewForView(viewStyle, view);
    // The delegate isn't asked about a QWStyleView, since replacing it with another would gain
    // nothing.
    bool isUnwanted = delegate && !is<QWStyleView>(view) &&
                      delegate->objectShouldReplaceViewWithDescriptorWithStyle(owner, property, viewStyle);
    // The property needs a setter and a type that accepts a QWStyleView.
    bool mayReplace = !property.isReadOnly() && QWStyleView::theClass().isKindOf(*property.type());
    if (mayReplace && (isMissing || isUnwanted)) view = replaceView(owner, property, view);
    // The class is read after a possible replacement, so the implementation fits the new view.
    if (view) applyStyleToViewAppliedStackDelegate(view->isa(), viewStyle, view, applied, delegate);
  }
  if (view) view->setNeedsDisplay();
} catch (const NSException& e) {
  QWDebugLog(owner, "%@ : %@", property.name(), e.reason);
}

void applySubViewsStyleAppliedStackDelegate(const Object& object, Style style, const AppliedStack& applied,
                                            Delegate delegate) {
  if (!style) return;
  auto& c = object->isa();
  // Comes first, because entries can create views that the next two steps then find.
  applyStyleByIntrospectionToObjectAppliedStackDelegate(c, style, object, applied, delegate);
  for (auto& property : c.cached<InnerViewProperties>(c).all)
    styleViewOfProperty(object, *property, style, applied, delegate);
  // Subviews of table views and windows aren't visited. Only the views in their properties are
  // styled.
  if (auto view = as<UIView>(object); view && !is<UITableView>(view) && !is<UIWindow>(view))
    styleViews(view->subviews(), style, applied, delegate);
  // Recorded last, because styleViews takes a recorded style as a sign that the view is finished.
  if (appliedStyle(*object) != style) appliedStyle.set(*object, style);
  if (applied) applied->addObject(object);
}
