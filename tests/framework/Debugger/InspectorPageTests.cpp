/*
 * Checks the pages of the inline debugger, which list what an object, a view, a style or the store
 * contains. A test builds a page, puts it into a navigation controller and turns its sections and
 * rows into one text, which is compared whole or in parts. Rows are tapped to reach further pages,
 * and the clock is moved on after that so that the new page can be read. The style manager and the
 * store outlive a test, so the fixture clears the style tree and the store test looks up its own
 * domain by name.
 */
#include "framework/Classes/CoreData/QWStore.h"
#include "framework/Classes/Debugger/Private/DocumentsPage.h"
#include "framework/Classes/Debugger/Private/UIViewController+InlineDebugger.h"
#include "framework/Classes/Debugger/Public/Additions/QWStoreExplorer.h"
#include "framework/Classes/Debugger/Public/Additions/UIView+InlineDebugger.h"
#include "framework/Classes/Debugger/Public/QWInlineDebuggerOverlay.h"
#include "framework/Classes/Foundation/Public/Document/Collection/QWArrayCollection.h"
#include "framework/Classes/Foundation/Public/Document/QWDocument.h"
#include "framework/Classes/Foundation/Public/Helpers/Looks/UIView+Factory.h"
#include "framework/Classes/Foundation/Public/Helpers/Looks/UIView+QWName.h"
#include "framework/Classes/Foundation/Public/NSObject+QWSingleton.h"
#include "framework/Classes/Foundation/Public/Runtime/NSObject+QWRuntime.h"
#include "framework/Classes/Styles/NSObject+QWStyle.h"
#include "framework/Classes/Styles/QWStyleManager.h"
#include "framework/Classes/UI/Public/Grid/QWGridCollectionViewController.h"
#include "framework/Classes/UI/Public/Table/TableViewCellController/QWTableViewCellController.h"
#include "platform/UIKit/Controllers/UINavigationController.h"
#include "platform/UIKit/Views/UILabel.h"
#include "tests/Finger.h"
#include "tests/Folder.h"
#include "tests/Log.h"
#include "tests/framework/Foundation/CascadingTree/Trees.h"

namespace {

using Row = QWTableViewCellController;
using Page = Ref<QWFormTableViewController>;

// A missing text becomes "-", so a section without a header reads "-:".
std::string textOf(const String& text) { return text ? text->utf8() : "-"; }
std::string textOf(const Ref<Row>& row) {
  // Rows of properties are identified by the name of the property, the others by their text.
  auto property = as<QWProperty>(row->value());
  return textOf(property ? property->name() : row->text());
}

class InspectorPages : public testing::Test {
 protected:
  ~InspectorPages() override {
    screen.window->setHidden(true);
    // The style manager is shared, so a tree loaded by one test would otherwise reach the next.
    QWStyleManager::defaultManager()->setTree(nullptr);
  }
  void show(const Ref<UIViewController>& page) {
    navigation = make<UINavigationController>(page);
    screen.window->setRootViewController(navigation);
    screen.clock.step(1);
  }
  Page top() { return as<QWFormTableViewController>(navigation->topViewController()); }
  // Returns each section with the texts of its rows, or only with their number if there are many.
  static std::string contentsOf(const Page& page) {
    std::string all;
    for (uint64_t s = 0; s < page->numberOfSections(); ++s) {
      all += textOf(page->sectionAtIndex(s)->headerTitle()) + ":";
      auto count = page->sectionAtIndex(s)->numberOfObjects();
      if (count > 9) all += " many";
      // Texts may contain spaces as well: " UIView - header UILabel" is two rows. The count is
      // part of the loop condition, so no row of a long section is asked for.
      for (uint64_t r = 0; r < count && count <= 9; ++r) all += " " + textOf(row(page, int64_t(s), int64_t(r)));
      all += "\n";
    }
    return all;
  }
  // Takes the section first, while the index path takes the row first.
  static Ref<Row> row(const Page& page, int64_t section, int64_t row) {
    return as<Row>(page->controllerAtIndexPath(NSIndexPath::indexPathForRowInSection(row, section)));
  }
  Page open(int64_t section, int64_t index) {
    // The row is looked up before the taps, because the first tap may already change the top page.
    auto tapped = row(top(), section, index);
    for (int taps = 0; taps < 2; ++taps) tapped->didSelect();  // a double tap must open a single page
    screen.clock.step(1);
    return top();
  }

  Screen screen;
  Home home;
  TreeFolder folder;
  Ref<UINavigationController> navigation;
};

// ---- objects

TEST_F(InspectorPages, ShowTheClassOfAnObject) {
  auto index = make<NSIndexPath>(std::vector<int64_t>{1, 2});
  // The first 58 characters end right after "Properties", so the properties themselves are not
  // compared.
  EXPECT_EQ(contentsOf(inlineDebuggerForObject(index->isa(), index)).substr(0, 58),
            "Identification: class\nClass Hierarchy: NSObject\nProperties");
  auto root = make<QWObject>();
  show(inlineDebuggerForObject(root->isa(), root));
  EXPECT_EQ(textOf(row(top(), 0, 0)->detailText()), "QWObject");
}

TEST_F(InspectorPages, FindProperties) {
  auto label = make<UILabel>(CGRect());
  show(inlineDebuggerForObject(label->isa(), label));
  top()->searchBar()->becomeFirstResponder();
  for (auto [text, expected, hasFocus] : {std::tuple{"nothing like it", "", true},
                                          {"TEXTali", " textAlignment", false},
                                          {"nonsense", "", false},
                                          {"", " many", true}}) {
    // The focus is given where it is expected to stay. "TEXTali" starts with the focus of the turn
    // before and must lose it, and "nonsense" must not get it back.
    if (hasFocus) top()->searchBar()->becomeFirstResponder();
    top()->searchBlock()(text);
    screen.clock.step(1);
    auto contents = contentsOf(top());
    // Cuts at the last colon, so that just the rows of the last section are compared; an empty
    // expectation stands for a section without rows.
    EXPECT_EQ(contents.substr(contents.rfind(':', contents.size())), std::string(":") + expected + "\n") << text;
    EXPECT_EQ(top()->searchBar()->textField()->isFirstResponder(), hasFocus) << text;
  }
  EXPECT_EQ(textOf(top()->sectionAtIndex(3)->headerTitle()), "UILabel");
}

TEST_F(InspectorPages, ShowTheStyleOfAnObject) {
  // The style of the label has keys of each kind: "textColor" and "alpha" can be applied, "$note"
  // is a template, "odd" is ignored and "inner" is a nested style.
  QWStyleManager::defaultManager()->loadContentOfFile(
      folder.write("inspected.style",
                   R"({ "Screen" : { "UILabel" : { "textColor" : "1 0 0 1", "alpha" : 0.5, "$note" : "a %@", "odd" : 1,
                                       "inner" : {} }, "UIButton" : {} } })"));
  auto sheet = as<NSMutableDictionary>(QWStyleManager::defaultManager()->tree()["Screen"]);
  auto label = make<UILabel>(CGRect());
  applyStyle(label, sheet);
  show(inlineDebuggerForObject(label->isa(), label));
  EXPECT_EQ(textOf(row(top(), 1, 0)->detailText()), "Screen\nUILabel");
  auto applied = contentsOf(open(1, 0));
  for (auto group : {"ignoredKeys: odd\n", "templatesKeys: $note\n", "subStylesKeys: inner\n"})
    EXPECT_NE(applied.find(group), applied.npos) << group << applied;
  EXPECT_EQ(top()->numberOfSections(), 4u);
  EXPECT_EQ(top()->sectionAtIndex(0)->numberOfObjects(), 2u) << "colour and alpha";

  auto button = make<UIButton>(CGRect());
  applyStyle(button, sheet);
  // The style of the button is empty, so the page shows a message with the path of the style,
  // found here as the last subview of the page.
  auto empty = inlineDebuggerForStylesheetWithObject(appliedStyle(*button), button);
  show(empty);
  auto message = as<UILabel>(empty->view()->subviews()->lastObject());
  EXPECT_TRUE(message->text()->hasSuffix("path : \n\n Screen\n  ->UIButton\n")) << textOf(message->text());
}

// ---- views

struct Views {
  Ref<UIView> outer = make<UIView>(CGRectMake(0, 0, 100, 50)), inner = make<UIView>(CGRectMake(5, 5, 20, 20));
  Ref<UILabel> label = make<UILabel>(CGRectMake(1, 2, 3, 4.5));
  Views() {
    outer->addSubview(inner);
    inner->addSubview(label);
  }
};

TEST_F(InspectorPages, ShowTheHierarchyOfAView) {
  Views views;
  // The tag marks this view as the debugger's own overlay, which keeps it and its label out of the
  // hierarchy: the page lists two views although four are nested.
  auto overlay = make<UIView>(CGRect());
  overlay->setTag(QWInlineDebuggerOverlayTag);
  overlay->addSubview(make<UILabel>(CGRect()));
  views.inner->addSubview(overlay);
  viewName.set(*views.inner, "header");

  show(inlineDebuggerForObject(views.inner->isa(), views.inner));
  EXPECT_NE(contentsOf(top()).find("View Hierarchy: Super View Subviews Hierarchy Superviews Hierarchy\nClass"),
            std::string::npos);
  auto inside = open(1, 1);
  EXPECT_EQ(contentsOf(inside), "-: UIView - header UILabel\n");
  EXPECT_EQ(row(inside, 0, 1)->indentationLevel(), 1);
  // These changes come after the page was opened and still appear in the row, so its text must
  // follow the view.
  views.label->setHidden(true);
  views.label->setTag(7);
  EXPECT_EQ(textOf(row(inside, 0, 1)->detailText()), "(hidden),(tag:7),(frame:{{1, 2}, {3, 4.5}}),(No Stylesheet)");
  viewName.set(*views.label, "%@");
  EXPECT_EQ(textOf(row(inside, 0, 1)->text()), "UILabel - %@");

  navigation->popViewControllerAnimated(false);
  screen.clock.step(1);
  EXPECT_EQ(contentsOf(open(1, 2)), "-: UIView - header UIView\n");
  // The accessory of the second row opens the page of the outer view. That view has no superview,
  // so the entry "Super View" is absent.
  row(top(), 0, 1)->didSelectAccessoryView();
  screen.clock.step(1);
  EXPECT_NE(contentsOf(top()).find("View Hierarchy: Subviews Hierarchy Superviews Hierarchy\n"), std::string::npos);
}

// ---- the controllers of a view

TEST_F(InspectorPages, NameTheControllersAroundATouchedView) {
  auto factory = QWCollectionCellControllerFactory::factory();
  // Cells for strings get the name "Film", which must appear in the hierarchy in place of the
  // class name.
  factory->addItemForObjectOfClassWithControllerCreationBlock(NSString::theClass(), [](auto& text, auto&) {
    auto row = make<Row>();
    row->setName("Film");
    row->setText(as<NSString>(text));
    return row;
  });
  auto films = make<QWArrayCollection>();
  films->addObjectsFromArray(arrayOf("a", "b", "c"));
  auto grid = make<QWGridCollectionViewController>(films, factory);
  show(grid);
  auto column = grid->subControllerForRowColumn(0, 1);
  ASSERT_TRUE(column->tableViewCell());
  auto hierarchyFor = [&](const Ref<UIView>& touched) {
    auto contents = contentsOf(inlineDebuggerForSubView(*grid, touched));
    auto from = contents.find("Controller Hierarchy:");
    return contents.substr(from, contents.find('\n', from) - from);
  };
  auto screens = std::string("Controller Hierarchy: UINavigationController QWGridCollectionViewController");
  // The deeper the touched view, the longer the list: a label in a cell adds the row and the cell,
  // the view of the row adds just the row, and the table view adds neither.
  EXPECT_EQ(hierarchyFor(column->tableViewCell()->textLabel()), screens + " QWGridTableViewCellController Film");
  EXPECT_EQ(hierarchyFor(column->parentCellController()->view()), screens + " QWGridTableViewCellController");
  EXPECT_EQ(hierarchyFor(grid->tableView()), screens);
}

TEST_F(InspectorPages, DoNotLoadTheViewsOfControllers) {
  int pages = 0;
  for (auto c : allClassesKindOfClass(&UIViewController::theClass())) {
    auto controller = as<UIViewController>(c->create());
    if (!controller || controller->isViewLoaded()) continue;
    auto page = inlineDebuggerForObject(*c, controller);
    // Searching for "view" concerns the property that holds the controller's view too, and reading
    // that property would load the view.
    page->searchBlock()("view");
    EXPECT_FALSE(controller->isViewLoaded()) << c->name();
    ++pages;
  }
  // Makes sure that the loop hasn't skipped nearly all classes, which would let the test pass
  // without checking much.
  EXPECT_GT(pages, 20);
}

TEST_F(InspectorPages, CanCreateAndShowAnyView) {
  int views = 0;
  for (auto c : allClassesKindOfClass(&UIView::theClass())) {
    auto view = viewWithFrame(*c, CGRectMake(0, 0, 100, 100));
    // Classes for which no view can be made are passed over; the count at the end keeps this from
    // hiding a general failure.
    if (!view) continue;
    screen.window->addSubview(view);
    screen.clock.step();
    view->removeFromSuperview();
    ++views;
  }
  EXPECT_GT(views, 80);
}

// ---- shared objects

class SharingDocument : public QWDocument {
  OBJECT(SharingDocument, QWDocument)
  static Object shared(Class&) { return sharedInstance<QWDocument>(); }
  OPERATION("newSharedInstance", shared)
};
IMPLEMENT(SharingDocument)

TEST_F(InspectorPages, ShowSettingsAndTheStore) {
  // The name contains a format placeholder, which the pages must show as it is.
  auto store = QWStore::storeWithDomainName("100%@");
  auto insert = [&](const char* name, const Dictionary& values) {
    store->insertAttributesWithValuesForNamesForItemNamed(values, name);
  };
  insert("film", dictionaryOf({{"@class", "Movie"}, {"title", ""}}));
  // At this point fetchItems returns the film alone, so "films" refers to one item, which gives
  // the "1" expected below.
  insert("shelf", dictionaryOf({{"films", store->fetchItems()}}));
  // A domain without items, which the list of domains must leave out.
  QWStore::storeWithDomainName("whatever");

  show(documentsPage());
  auto contents = contentsOf(top());
  EXPECT_NE(contents.find(" QWUserDefaults"), contents.npos);
  EXPECT_NE(contents.find("\nDocuments: QWDocument\nCore Data: QWStore explorer\n"), contents.npos) << contents;
  auto domains = open(2, 0)->sectionAtIndex(0);
  std::vector<std::string> names;  // the store may also contain domains of other tests
  for (uint64_t r = 0; r < domains->numberOfObjects(); ++r) names.push_back(textOf(row(top(), 0, int64_t(r))));
  EXPECT_EQ(std::count(names.begin(), names.end(), "whatever"), 0);
  // A name that isn't found gives an index equal to the number of names, which the assertion
  // catches before a row is opened.
  auto domainIndex = std::find(names.begin(), names.end(), "100%@") - names.begin();
  ASSERT_LT(size_t(domainIndex), names.size());
  EXPECT_EQ(contentsOf(open(0, domainIndex)), "-: [Movie] film shelf\n");
  auto items = top();
  EXPECT_EQ(contentsOf(open(0, 1)), "-: item address films\n");
  EXPECT_EQ(textOf(row(top(), 0, 1)->detailText()), "1");
  EXPECT_EQ(contentsOf(open(0, 1)), "-: [Movie] film\n");
  EXPECT_EQ(textOf(top()->title()), "films");
  auto film = open(0, 0)->sectionAtIndex(0);
  // The address, "@class" and "title" make three rows, so rows 1 and 2 are the plain values.
  EXPECT_EQ(film->numberOfObjects(), 3u);
  for (int64_t value : {1, 2})
    EXPECT_FALSE(row(top(), 0, value)->flags() & QWItemViewFlagSelectable)
        << "plain values can't be selected, not even an empty one";

  // Goes back to the list made before the removal. Its first row still stands for the film, and
  // opening it must work although the item has lost its values.
  navigation->popToViewControllerAnimated(items, false);
  store->removeItemsWithNames(arrayOf("film"));
  screen.clock.step(1);
  EXPECT_EQ(contentsOf(open(0, 0)), "-: item address\n") << "the item has been removed from the store";
}

}  // namespace
