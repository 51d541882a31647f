// Checks the style sheets in resources/: all names in them must exist, and their layouts must fit on every device.
#include <gtest/gtest.h>

#include "framework/Classes/Foundation/Public/CascadingTree/QWCascadingTreeItemFormat.h"
#include "framework/Classes/Foundation/Public/Helpers/Looks/UIView+QWName.h"
#include "framework/Classes/Foundation/Public/Runtime/NSObject+QWRuntime.h"
#include "framework/Classes/Layout/UIScrollView+QWLayout.h"
#include "framework/Classes/Styles/UIView+QWStyle.h"
#include "framework/Classes/UI/Public/Controllers/QWViewController.h"
#include "platform/Foundation/DeviceProfile.h"
#include "platform/Foundation/Files/NSBundle.h"
#include "platform/UIKit/Controls/UIButton.h"
#include "platform/UIKit/Text/UITextField.h"
#include "platform/UIKit/Views/UILabel.h"
#include "tests/Log.h"

namespace {

// Gives a phone of 320 by 568 points at two pixels per point, since 640 by 1136 is exactly twice
// that. All other fields keep the values of phone().
DeviceProfile narrowPhone() {
  auto device = DeviceProfile::phone();
  device.width = 320, device.height = 568, device.nativeWidth = 640, device.nativeHeight = 1136;
  return device;
}

// Each test below runs once per device. The device and the main bundle are global, so the
// constructor replaces them before it loads the sheets, and the destructor sets them again for the
// tests that follow.
class ShippedSheets : public testing::TestWithParam<DeviceProfile> {
 protected:
  ShippedSheets() {
    DeviceProfile::current() = GetParam();
    NSBundle::setMainBundle(resources);
    // Both sheets go into one manager, so their styles are looked up together, and both are read
    // while the tested device is current.
    for (auto sheet : {"QWInlineDebugger", "QVDStyles"})
      manager->loadContentOfFile(resources->pathForResourceOfType(sheet, "style"));
  }
  ~ShippedSheets() override {
    NSBundle::setMainBundle(previousBundle);
    DeviceProfile::current() = DeviceProfile::tablet();
  }
  // Member initializers run before the constructor's body, so this still gets the former main
  // bundle, which the destructor needs.
  Ref<NSBundle> previousBundle = NSBundle::mainBundle(), resources = NSBundle::bundleWithPath("resources");
  Ref<QWStyleManager> manager = make<QWStyleManager>();
};

// Follows a dotted path one property at a time: 'layer.cornerRadius' looks up 'layer' in c, then
// 'cornerRadius' in the class of that property. A null class ends the search with false, so a path
// can't lead on through a property without a class.
bool isProperty(Class* c, Key path) {
  auto dot = path.find('.');
  auto property = c ? propertyDescriptorForClassKey(*c, path.substr(0, dot)) : nullptr;
  return property && (dot == path.npos || isProperty(property->type(), path.substr(dot + 1)));
}

// Returns the class to which a node applies: the one that it creates, the one that its selector names, or the type of
// the property after which it is named.
Class* classOf(const MutableDictionary& node, Key key, Class* parent) {
  // The '@class' entry takes precedence over the key, and its result is returned without trying
  // the selector or the property.
  if (auto created = as<NSString>(node["@class"])) return Class::named(created);
  // The key is empty for the root of a sheet and for elements of arrays, which have no name that
  // could be a selector.
  if (auto selected = key.empty() ? nullptr : make<QWCascadingTreeItemFormat>(String(std::string(key)))->objectClass())
    return selected;
  auto property = parent && !key.empty() ? propertyDescriptorForClassKey(*parent, key) : nullptr;
  return property ? property->type() : nullptr;
}

// Checks the names in a node, then descends. With a null class all names directly in the node
// pass, but nodes further down can have a class again: the root accepts 'UILabel', whose node is
// then checked against UILabel.
void checkNode(const MutableDictionary& node, Key key, Class* parent) {
  auto c = classOf(node, key, parent);
  auto viewKeys = make<NSMutableSet>();
  updateReservedKeyWords(UIView::theClass(), *viewKeys);
  for (auto& [name, value, hash] : *node) {
    auto text = textOf(name);
    // Entries with this prefix are skipped along with their values, so nothing is checked below
    // them.
    if (text.starts_with(QWCascadingTreePrefix)) continue;
    // Besides properties of the class, a name may be a reserved word for views or a property of
    // QWStyleView, whatever c is.
    bool isKnown =
        !c || viewKeys->containsObject(name) || isProperty(c, text) || isProperty(&QWStyleView::theClass(), text);
    // A name with a dictionary isn't reported itself, only what the dictionary contains. The
    // message below may use c, since isKnown is false only if c isn't null.
    if (auto inner = as<NSMutableDictionary>(value))
      checkNode(inner, text, c);
    else
      EXPECT_TRUE(isKnown) << c->name() << " has no " << text << " (" << path(node)->utf8() << ")";
    // Elements get neither a key nor a parent, so only '@class' can give them a class. Without it,
    // their own names pass unchecked.
    if (auto list = as<NSArray>(value))
      for (auto& element : list)
        if (auto inner = as<NSMutableDictionary>(element)) checkNode(inner, "", nullptr);
  }
}

TEST_P(ShippedSheets, ContainOnlyExistingNames) {
  Log log;
  // This finds all sheets in the folder, so a new one is checked without being listed here.
  auto sheets = resources->pathsForResourcesOfTypeInDirectory("style", nullptr);
  EXPECT_GE(sheets->count(), 2u);
  for (auto& path : *sheets) {
    SCOPED_TRACE(path->description()->utf8());
    // A manager of its own keeps the content of the other sheets out of the tree.
    auto sheet = make<QWStyleManager>();
    EXPECT_TRUE(sheet->loadContentOfFile(as<NSString>(path)));
    checkNode(sheet->tree(), "", nullptr);
  }
  EXPECT_TRUE(log.lines.empty()) << log.lines[0];
}

// No sheet can name this class, which exists only here, so a style found for it would come from a
// selector that is too broad.
class NewScreen : public QWViewController {
  OBJECT(NewScreen, QWViewController)
};
IMPLEMENT(NewScreen)

TEST_P(ShippedSheets, DoNotStyleUnknownScreens) {
  EXPECT_TRUE(isEmpty(manager->styleForObjectPropertyName(make<NewScreen>(), nullptr)));
}

TEST_P(ShippedSheets, KeepTypedTextReadable) {
  auto field = make<UITextField>(CGRectMake(0, 0, 200, 30));
  // The border is set before the style, so that the style has the last word on the background.
  field->setBorderStyle(UITextBorderStyleRoundedRect);
  applyStyle(field, manager->styleForObjectPropertyName(field, nullptr));
  EXPECT_TRUE(field->backgroundColor()) << "the text is light, so the standard white background would hide it";
}

// ---- layouts

void setTexts(const Ref<UIView>& view) {
  // Names that the view doesn't contain, or that belong to another class, are skipped, which lets
  // the page and the smaller film view share this function.
  for (auto& [name, text] : std::initializer_list<std::pair<const char*, const char*>>{
           {"title", "The Cartographer’s Daughter and the Sea"},
           {"facts", "2012 · 1 h 48 min"},
           {"story",
            "Eight lighthouses on the coast have gone dark. The woman who keeps the ninth answers letters "
            "meant for all of them."},
           {"credits", "Un film de Rosalie Quintal"}})
    if (auto label = as<UILabel>(viewWithName(view, name))) label->setText(text);
  for (auto& [name, text] : {std::pair{"main", "Regarder"}, std::pair{"trailer", "Bande-annonce"}})
    if (auto button = as<UIButton>(viewWithName(view, name))) button->setTitleForState(text, UIControlStateNormal);
}

// Expects the views with these names to lie within the page, without overlapping.
void expectNoOverlap(const Ref<UIView>& page, std::initializer_list<const char*> names) {
  std::vector<std::pair<std::string, CGRect>> frames;
  for (auto name : names) {
    auto view = viewWithName(page, name);
    // A failed ASSERT leaves only this function, and the calling test continues with its other
    // checks.
    ASSERT_TRUE(view) << name;
    // Views can lie in nested containers, so their frames are comparable only in the coordinates
    // of the page.
    auto frame = view->convertRectToView(view->bounds(), page);
    // The margins are 16 points: on a page 320 wide, views must lie between 16 and 304.
    EXPECT_GE(frame.origin.x, 16) << name;
    EXPECT_LE(CGRectGetMaxX(frame), page->bounds().size.width - 16) << name;
    EXPECT_GE(frame.size.height, 14) << name;
    // Comparing with the earlier frames only covers each pair once. Frames that merely share an
    // edge don't intersect.
    for (auto& [other, otherFrame] : frames)
      EXPECT_FALSE(CGRectIntersectsRect(frame, otherFrame)) << name << " lies over " << other;
    frames.emplace_back(name, frame);
  }
}

TEST_P(ShippedSheets, ArrangeFilmsOnEveryDevice) {
  Log log;
  auto& device = GetParam();
  // Tablets are tested in landscape, with their height as the width of the page, and phones in
  // portrait.
  CGRect screen{{}, {device.isTablet ? device.height : device.width, 600}};
  auto page = inflateViewFromStyleWithIdFromStyleManager("FilmPage", manager);
  page->setFrame(screen);
  setTexts(page);
  auto related = layoutBoxOf(layoutBox(page).layoutWithName("related"));
  auto film = inflateViewFromStyleWithIdFromStyleManager("Film", manager);
  setTexts(film);
  // The film is added before the first layout pass, so the frames checked below take it into
  // account.
  related->addLayoutBox(film);
  // Frames are read after the third pass, so a layout may take more than one pass to settle.
  for (int i = 0; i < 3; ++i) page->layoutIfNeeded();

  expectNoOverlap(page, {"title", "facts", "main", "trailer", "download", "keep", "story", "credits"});
  // The still spans the whole width, without margins, and is therefore missing from the list
  // above.
  EXPECT_EQ(viewWithName(page, "still")->frame().size.width, screen.size.width);
  auto trailer = as<UIButton>(viewWithName(page, "trailer"));
  // The label must be as wide as its text needs, or 'Bande-annonce' would be cut off.
  EXPECT_GE(trailer->titleLabel()->frame().size.width, trailer->titleLabel()->sizeThatFits({}).width);
  EXPECT_TRUE(equal(as<UILabel>(viewWithName(page, "title"))->textColor(),
                    UIColor::colorWithRedGreenBlueAlpha(1, 0.8, 0.4, 1)));
  EXPECT_GT(viewWithName(film, "still")->frame().size.height, 60);
  EXPECT_TRUE(log.lines.empty()) << log.lines[0];
}

INSTANTIATE_TEST_SUITE_P(OnEveryDevice, ShippedSheets,
                         testing::Values(DeviceProfile::tablet(), DeviceProfile::phone(), narrowPhone()),
                         [](auto& info) {
                           // Test names must be unique, and the width tells the two phones apart:
                           // narrowPhone() becomes 'Phone320'.
                           return (info.param.isTablet ? "Tablet" : "Phone") + std::to_string(int(info.param.width));
                         });

}  // namespace
