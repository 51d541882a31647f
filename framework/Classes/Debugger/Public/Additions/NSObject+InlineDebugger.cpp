#include "framework/Classes/Debugger/Public/Additions/NSObject+InlineDebugger.h"
#include "framework/Classes/Foundation/Public/CascadingTree/NSMutableDictionary+QWCascadingTree.h"
#include "framework/Classes/Foundation/Public/Document/Collection/QWArrayCollection.h"
#include "framework/Classes/Foundation/Public/Localization/QWLocalizedString.h"
#include "framework/Classes/Foundation/Public/Runtime/NSObject+QWRuntime.h"
#include "framework/Classes/Styles/NSObject+QWStyle.h"
#include "framework/Classes/UI/Public/Table/Form/QWFormBindedCollectionSection.h"
#include "framework/Classes/UI/Public/Table/Form/QWFormSection+PropertyGrid.h"
#include "framework/Classes/UI/Public/Table/Properties/QWTableViewCellController+PropertyGrid.h"
#include "framework/Classes/UI/Public/Table/TableViewCellController/Additions/QWTableViewCellController+Menus.h"
#include "platform/UIKit/Views/UILabel.h"

using Page = Ref<QWFormTableViewController>;
using Section = Ref<QWFormSectionBase>;

// ---- helpers for all pages

static constexpr char classHierarchy[] = "Class Hierarchy";

Page inlineDebuggerNamed(const String& name) {
  auto page = make<QWFormTableViewController>(UITableViewStylePlain);
  page->setName(name);
  return page;
}
void insertBeforeClassHierarchy(const Page& page, const Ref<QWFormSection>& section) {
  uint64_t index = 0;
  while (auto present = page->sectionAtIndex(index)) {
    if (equal(present->headerTitle(), String(classHierarchy))) break;
    ++index;
  }
  page->insertSectionAtIndex(section, index);
}
String classNameWithAddress(const Object& object) {
  return format("%@ <%p>", String(object->isa().name()), object.root());
}

// ---- sections of an object's page

static Section identificationSection(const Object& object) {
  auto section = sectionWithObjectPropertiesHeaderTitle(object, arrayOf("name", "tag"), "Identification");
  section->insertCellControllerAtIndex(cellControllerWithTitleSubtitleAction("class", object->isa().name(), nullptr),
                                       0);
  return section;
}

static Ref<QWTableViewCellController> cellControllerForStylesheetInObject(const Object& object) {
  auto names = appliedStylePath(object)->stringByReplacingOccurrencesOfStringWithString("/", "\n");
  auto row = cellControllerWithTitleSubtitleAction(nullptr, names, [object](auto& row) {
    pushFromRow(row, inlineDebuggerForStylesheetWithObject(appliedStyle(*object), object));
  });
  row->setName("StyleSheetCell");
  return row;
}

static Ref<QWCollectionCellControllerFactoryItem> factoryItemForClass() {
  return QWCollectionCellControllerFactoryItem::itemForObjectWithPredicateWithControllerCreationBlock(
      NSPredicate::predicateWithValue(true), [](auto& listed, auto&) {
        auto row = make<QWTableViewCellController>();
        row->setSelectionStyle(UITableViewCellSelectionStyleNone);
        row->setText(static_cast<Class*>(listed.root())->name());
        return row;
      });
}
static Section classHierarchySection(const Object& object) {
  auto classes = make<QWArrayCollection>();
  for (auto above : superClassesForClass(object->isa())) classes->addObject(above);
  auto factory = QWCollectionCellControllerFactory::factory();
  factory->addItem(factoryItemForClass());
  return QWFormBindedCollectionSection::sectionWithCollectionFactoryHeaderTitle(classes, factory, classHierarchy);
}

// Makes the properties searchable. A search replaces their section by one with the properties whose names contain the
// text.
static void enablePropertySearch(const Page& page, const Object& object, const Section& all) {
  auto shown = std::make_shared<Section>(all);
  page->setSearchEnabled(true);
  page->setSearchBlock([object, shown, weak = Weak<QWFormTableViewController>(page)](const String& text) {
    auto page = weak.get();
    auto index = page ? page->indexOfSection(*shown) : int64_t(NSNotFound);
    if (index == int64_t(NSNotFound)) return;
    page->removeSectionAtIndex(uint64_t(index));
    auto found = sectionWithObjectPropertyFilterHeaderTitle(object, text, object->isa().name());
    page->insertSectionAtIndex(found, uint64_t(index));
    *shown = found;
    if (text && text->length() && found->count()) page->view()->endEditing(true);
  });
}

static Page pageOfObject(Class&, const Object& object) {
  auto page = inlineDebuggerNamed("QWInlineDebugger");
  auto sections = make<NSMutableArray>();
  sections->addObject(identificationSection(object));
  if (appliedStyle(*object))
    sections->addObject(QWFormSection::sectionWithCellControllersHeaderTitle(
        arrayOf(cellControllerForStylesheetInObject(object)), "StyleSheet"));
  sections->addObject(classHierarchySection(object));
  Section properties = sectionWithObjectHeaderTitle(object, "Properties");
  sections->addObject(properties);
  page->addSections(sections);
  enablePropertySearch(page, object, properties);
  return page;
}
[[maybe_unused]] static const bool extended =
    NSObject::theClass().extend({inlineDebuggerForObject.implementedBy<pageOfObject>()});

// ---- page of the applied style

static Ref<UILabel> labelForEmptyStyle(const String& path) {
  String names = "", indentation = "";
  for (auto& name : path->componentsSeparatedByString("/")->copied()) {
    names = format("%@%@%s%@\n", names, indentation, indentation->length() ? "->" : "", name);
    indentation = format("%@  ", indentation);
  }
  auto label = make<UILabel>(CGRect());
  label->setAutoresizingMask(UIViewAutoresizingFlexibleWidth | UIViewAutoresizingFlexibleHeight);
  label->setNumberOfLines(0);
  label->setLineBreakMode(NSLineBreakByTruncatingTail);
  label->setText(
      format("The style for this object is empty.\nPlease check in your stylesheet files if you have style defined for "
             "the object from path : \n\n %@",
             names));
  return label;
}

static Ref<QWFormSection> sectionWithDictionaryKeysTitle(const Dictionary& dictionary, const Array& keys,
                                                         const String& title) {
  auto section = QWFormSection::sectionWithHeaderTitle(title);
  for (auto& key : keys)
    if (auto row = cellControllerWithProperty(QWProperty::propertyWithDictionaryKey(dictionary, key)))
      section->addCellController(row);
  return section;
}

static Ref<NSMutableSet> reservedKeyWords(Class& c) {
  auto words = make<NSMutableSet>();
  updateReservedKeyWords(c, *words);
  return words;
}

Page inlineDebuggerForStylesheetWithObject(const MutableDictionary& style, const Object& object) {
  auto page = inlineDebuggerNamed("QWInlineDebugger");
  page->setTitle("Applied Style");
  if (!style || isEmpty(style)) {
    page->setViewWillAppearBlock([label = labelForEmptyStyle(path(style))](auto& page, bool) {
      label->setFrame(CGRectInset(page->view()->bounds(), 10, 10));
      page->view()->addSubview(label);  // covers the table
    });
    return page;
  }

  struct Group {
    const char* title;
    Ref<NSMutableArray> keys = make<NSMutableArray>();
  } applied{"appliedKeys"}, ignored{"ignoredKeys"}, templates{"templatesKeys"}, subStyles{"subStylesKeys"};
  auto treeKeys = reservedKeyWords(NSObject::theClass()), objectKeys = reservedKeyWords(object->isa());
  treeKeys->addObject("@class");
  for (auto& key : style->allKeys()->copied()) {
    if (treeKeys->containsObject(key)) continue;
    auto& group = objectKeys->containsObject(key) || propertyDescriptorForKeyPath(object, textOf(key)) ? applied
                  : textOf(key).starts_with('$')                                                       ? templates
                  : is<NSDictionary>(style->objectForKey(key))                                         ? subStyles
                                                                                                       : ignored;
    group.keys->addObject(key);
  }
  for (auto& group : {applied, ignored, templates, subStyles})
    if (group.keys->count())
      page->addSections(
          arrayOf(sectionWithDictionaryKeysTitle(style, group.keys, QWLocalizedStringWithString(group.title))));
  return page;
}
