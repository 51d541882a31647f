#include "framework/Classes/Foundation/Private/Misspelt.h"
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
#include "platform/Runtime/UnderWay.h"
#include "platform/UIKit/Lists/UITableView.h"
#include "platform/UIKit/Lists/UITableViewCell.h"
#include "platform/UIKit/Views/UIWindow.h"

using Style = const MutableDictionary&;
using Delegate = const Ref<QWStyleDelegate>&;

// ---- what was applied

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

MutableDictionary applyStyle(const Object& object, Style given) {
  auto style = given;  // the reference may be a manager's own, which reads its sheet anew
  if (auto view = as<UIView>(object)) return applyStylePropertyName(view, style, nullptr);
  applyStyleToObjectAppliedStackDelegate(object->isa(), style, object, make<NSMutableSet>(), nullptr);
  return style;
}
void findAndApplyStyleFromStylesheetPropertyName(const Object& object, Style style, const String& propertyName) {
  if (!style) return;
  if (auto view = as<UIView>(object))
    applyStylePropertyName(view, style, propertyName);
  else
    applyStyle(object, styleForObjectPropertyName(style, object, propertyName));
}

static bool applyToObject(Class&, Style style, const Object& object, const AppliedStack& applied, Delegate delegate) {
  applySubViewsStyleAppliedStackDelegate(object, style, applied, delegate);
  return true;
}
static MutableDictionary ownStyle(NSObject& object) { return appliedStyle(object); }

[[maybe_unused]] static const bool extended = NSObject::theClass().extend({
    property<appliedStyle>(),
    stylesheet.by<ownStyle>(),
    applyStyleToObjectAppliedStackDelegate.by<applyToObject>(),
});

// ---- properties

static bool holdsView(const QWClassPropertyDescriptor& property) {
  return property.type() && property.type()->isKindOf(UIView::theClass());
}
// Their views belong to the row or the table: a delegate tells whether the style gets a new one. Reading would make
// one.
static bool isNeverRead(const Object& owner, const QWClassPropertyDescriptor& property) {
  return (is<UITableViewCell>(owner) && property.name()->isEqualToString("selectedBackgroundView")) ||
         (is<UITableView>(owner) && property.name()->isEqualToString("backgroundView"));
}

static void styleViews(const Array& views, Style style, const AppliedStack& applied, Delegate delegate) {
  auto isStyled = [](const Object& view) {
    auto own = appliedStyle(*view);
    return own && !isEmpty(own);
  };
  for (auto& object : views) {
    auto view = as<UIView>(object);
    if (!view) continue;  // a list from a sheet may name anything
    if (isStyled(view) || (applied && applied->containsObject(view))) {
      if (applied) applied->addObject(view);
    } else {
      auto own = styleForObjectPropertyName(style, view, nullptr);
      applyStyleToViewAppliedStackDelegate(view->isa(), own, view, applied, delegate);
    }
  }
}

namespace {
// An entry whose value describes objects. Views among them may find the same style, and would make others without end:
// for as long as they get theirs, the entry is left out.
struct MakingObjects {
  const NSObject* value;
};
}  // namespace
static bool leadsBack(const Object& value) {
  return !is<NSNumber>(value) && !is<NSString>(value) &&
         UnderWay<MakingObjects>::find([&](auto& outer) { return outer.value == value.root(); });
}

// The views that a style has added. When it is applied once more, new ones take their place.
static constexpr Attached<Array> viewsOfStyle{"viewsOfStyle"};

static void addSubviews(Style style, const Object& key, const Ref<UIView>& view, const AppliedStack& applied,
                        Delegate delegate) {
  if (auto former = viewsOfStyle(*view))
    for (auto& subview : former)
      if (auto known = as<UIView>(subview); known && known->superview() == view) known->removeFromSuperview();
  {
    UnderWay<MakingObjects> now{{style->objectForKey(key).root()}};
    auto made = as<NSArray>(setObjectForKeyInProperty(style, key, make<QWProperty>(view, "subviews")));
    viewsOfStyle.set(*view, made);
    if (made) styleViews(made, style, applied, delegate);
  }
  styleViews(view->subviews(), style, applied, delegate);
}

// "headerView" : { "@class" : "UILabel", ... } fills a property that has no view yet.
static void makeView(const QWClassPropertyDescriptor& property, Style style, Key key, const Object& object,
                     const AppliedStack& applied, Delegate delegate) {
  if (property.isReadOnly() || isNeverRead(object, property)) return;
  auto description = as<NSMutableDictionary>(style->objectForKey(key));
  auto name = description ? as<NSString>(description["@class"]) : String();
  auto type = name ? Class::named(name) : nullptr;
  if (!type || !type->isKindOf(*property.type()) || object->valueForKeyPath(key)) return;
  auto view = viewWithFrame(*type, {{0, 0}, {100, 100}});
  if (!view) return;
  applyStyleToViewAppliedStackDelegate(view->isa(), description, view, applied, delegate);
  object->setValueForKeyPath(view, key);
}

// Values that many objects may have in common.
static bool mayBeShared(const Object& value) {
  return value && (resourceTypes()->containsObject(&value->isa()) || is<UIFont>(value));
}

static void applyStep(PreparedStyle::PropertyEntry& step, Style style, const Object& object,
                      const AppliedStack& applied, Delegate delegate) try {
  if (step.property) return void(step.property->set(*object, step.value));
  auto& key = step.key;
  auto name = textOf(key);
  auto property = propertyDescriptorForKeyPath(object, name);
  if (!property) return;
  auto described = style->objectForKey(key);
  bool isForAnother = property->isReadOnly() && is<NSDictionary>(described);  // as for the navigation around a screen
  if (isForAnother && !object->valueForKeyPath(name)) return;
  if (leadsBack(described)) return QWDebugLog(object, "'%@' of the style '%@' leads back to itself", key, path(style));
  if (auto view = as<UIView>(object); view && name == "subviews")
    return addSubviews(style, key, view, applied, delegate);

  UnderWay<MakingObjects> now{{described.root()}};
  if (holdsView(*property))
    makeView(*property, style, name, object, applied, delegate);
  else if (auto value = setObjectForKeyInProperty(style, key, make<QWProperty>(object, name)); mayBeShared(value)) {
    auto own = object->isa().property(name);
    step.value = is<NSString>(value) ? QWLocalizedStringWithString(as<NSString>(value)) : value;
    step.property = own && own->set ? own : nullptr;
  }
} catch (const UnreadableText& e) {
  logIgnoredEntry(style, textOf(step.key), e);
} catch (const NSException& e) {
  QWDebugLog(object, "%@ : %@", step.key, e.reason);
}

void applyEntriesToObject(Style style, const Object& object, const AppliedStack& applied, Delegate delegate,
                          const void* purpose, Passing<bool(Key)> isWanted) {
  if (!style || isEmpty(style)) return;
  auto steps = PreparedStyle::of(style).propertyEntries(object->isa(), purpose, isWanted);
  for (auto& step : *steps) applyStep(step, style, object, applied, delegate);
}

namespace {
struct ReservedKeyWords {
  explicit ReservedKeyWords(Class& c) {
    auto words = make<NSMutableSet>();
    updateReservedKeyWords(c, *words);
    for (auto& word : words) all.insert(std::string(textOf(word)));
  }
  std::set<std::string, std::less<>> all;
};
}  // namespace

// What a key may have been meant for; nothing where it isn't near anything that the class or its background would take.
static Key meantBy(Key key, const Class& c, const ReservedKeyWords& reserved) {
  for (auto& word : reserved.all)
    if (areNear(key, word)) return word;
  auto own = propertyMeantBy(c, key);
  return own.empty() ? propertyMeantBy(QWStyleView::theClass(), key) : own;
}
// What isn't near may be meant for another object that shares the style.
static void reportIfMisspelt(Key key, const Class& c, const ReservedKeyWords& reserved, Style style) {
  bool isRead = c.property(key) || QWStyleView::theClass().property(key) || is<NSDictionary>(style->objectForKey(key));
  if (auto meant = isRead ? Key(nullptr) : meantBy(key, c, reserved); !meant.empty())
    NSLog("'%@' in the style '%@' sets nothing. Is '%@' meant?", key, path(style), meant);
}

void applyStyleByIntrospectionToObjectAppliedStackDelegate(Class& c, Style style, const Object& object,
                                                           const AppliedStack& applied, Delegate delegate) {
  auto& reserved = c.cached<ReservedKeyWords>(c);
  applyEntriesToObject(style, object, applied, delegate, &reserved, [&](Key key) {
    if (reserved.all.contains(key)) return false;
    reportIfMisspelt(key, c, reserved, style);
    return true;
  });
}

// ---- views

namespace {
// The properties of a class that lead to views inside its objects.
struct InnerViews {
  explicit InnerViews(Class& c) {
    for (auto& property : allViewsPropertyDescriptorsForClass(c))
      if (!leadsOut(*property) && !isLeftOut(c, *property)) all.push_back(property);
  }
  static bool leadsOut(const QWClassPropertyDescriptor& property) {
    return property.name()->isEqualToString("superview") || property.name()->isEqualToString("window");
  }
  static bool isLeftOut(const Class& c, const QWClassPropertyDescriptor& property) {
    return (c.name() == "UITableHeaderFooterView" && property.type()->isKindOf(UITableView::theClass())) ||
           (c.name() == "QWCollectionCellController" && property.name()->isEqualToString("view"));
  }
  QWClassPropertyDescriptors all;
};
}  // namespace

static void logSearch(Style found, const QWClassPropertyDescriptor& property, const Object& owner, Style style) {
  if (isEmpty(found))
    QWDebugLog(owner, "did not find style for view %@ in parent %@ with style %@", property.name(), owner, style);
  else
    QWDebugLog(owner, "found style %@ for view %@ in parent %@", found, property.name(), owner);
}

// A new view that shows the style, in place of the one that the property holds, if any.
static Ref<UIView> replaceView(const Object& owner, const QWClassPropertyDescriptor& property,
                               const Ref<UIView>& view) {
  auto around = view ? view : as<UIView>(owner);
  auto fresh = make<QWStyleView>(around ? around->bounds() : CGRect{{0, 0}, {100, 100}});
  owner->setValueForKey(fresh, property.name());
  return fresh;
}

static void styleViewOfProperty(const Object& owner, const QWClassPropertyDescriptor& property, Style style,
                                const AppliedStack& applied, Delegate delegate) try {
  auto view = isNeverRead(owner, property) ? Ref<UIView>() : as<UIView>(owner->valueForKey(property.name()));
  auto own = styleForObjectPropertyName(style, view, property.name());
  if (QWStyleManager::logEnabled()) logSearch(own, property, owner, style);

  if (auto former = view ? appliedStyle(*view) : MutableDictionary(); !former || isEmpty(former)) {
    bool isMissing = !view && needSubViewForView(own, view);
    bool isUnwanted = delegate && !is<QWStyleView>(view) &&
                      delegate->objectShouldReplaceViewWithDescriptorWithStyle(owner, property, own);
    bool mayReplace = !property.isReadOnly() && QWStyleView::theClass().isKindOf(*property.type());
    if (mayReplace && (isMissing || isUnwanted)) view = replaceView(owner, property, view);
    if (view) applyStyleToViewAppliedStackDelegate(view->isa(), own, view, applied, delegate);
  }
  if (view) view->setNeedsDisplay();
} catch (const NSException& e) {
  QWDebugLog(owner, "%@ : %@", property.name(), e.reason);
}

void applySubViewsStyleAppliedStackDelegate(const Object& object, Style style, const AppliedStack& applied,
                                            Delegate delegate) {
  if (!style) return;
  auto& c = object->isa();
  applyStyleByIntrospectionToObjectAppliedStackDelegate(c, style, object, applied, delegate);
  for (auto& property : c.cached<InnerViews>(c).all) styleViewOfProperty(object, *property, style, applied, delegate);
  if (auto view = as<UIView>(object); view && !is<UITableView>(view) && !is<UIWindow>(view))
    styleViews(view->subviews(), style, applied, delegate);
  if (appliedStyle(*object) != style) appliedStyle.set(*object, style);
  if (applied) applied->addObject(object);
}
