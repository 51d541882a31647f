/*
 * Checks what style sheets do to views, from the conversion of single values to faulty sheets.
 * Most tests write a sheet as text, load it into a new manager and apply its tree to a view, then
 * look at the view's properties. Plain values end up on the view itself, while corners, borders
 * and gradients go to a background view, which gradientView() returns and which is null if the
 * style needs none. Several tests apply a style twice, because converted values are cached in the
 * sheet and the second pass takes another path than the first.
 */
#include <gtest/gtest.h>

#include "framework/Classes/Foundation/Public/Helpers/Looks/UIImage+QWUIImageTransformationsAdditions.h"
#include "framework/Classes/Foundation/Public/Helpers/Looks/UIView+QWName.h"
#include "framework/Classes/Foundation/Public/Localization/QWLocalizedString.h"
#include "framework/Classes/Foundation/Public/Runtime/QWEnumDescriptor.h"
#include "framework/Classes/Layout/UIView+QWLayout.h"
#include "framework/Classes/Styles/NSMutableDictionary+QWStyleParsing.h"
#include "framework/Classes/Styles/UIButton+QWStyle.h"
#include "framework/Classes/Styles/UIView+QWStyle.h"
#include "platform/CoreAnimation/CALayer.h"
#include "platform/UIKit/Lists/UITableView.h"
#include "platform/UIKit/Lists/UITableViewCell.h"
#include "platform/UIKit/Text/UITextField.h"
#include "tests/Log.h"
#include "tests/framework/Foundation/CascadingTree/Trees.h"
#include "tests/platform/Graphics/Canvas.h"

namespace {

// Applies style sheets that the test writes.
class Styles : public testing::Test {
 protected:
  // Each call writes a new file, '1.style', '2.style' and so on, and replaces the manager, so
  // nothing remains of the sheet before. Tests that need the manager itself can use the member
  // afterwards.
  MutableDictionary sheet(const std::string& text) {
    manager = make<QWStyleManager>();
    manager->loadContentOfFile(folder.write(format("%d.style", ++sheets), text));
    return manager->tree();
  }
  // Applies the whole tree, not a single style, so the text must contain a selector that matches
  // T.
  template <class T>
  Ref<T> styled(const std::string& text, CGRect frame = {{0, 0}, {100, 40}}) {
    auto view = make<T>(frame);
    applyStyle(view, sheet(text));
    return view;
  }
  // Members are destroyed in reverse order, so the folder outlives the manager that read its
  // files.
  TreeFolder folder;
  Ref<QWStyleManager> manager;
  int sheets = 0;
};

// ---- values

TEST_F(Styles, ConvertTheirValuesOnce) {
  // Values are written as strings, and the first read replaces each with its converted form in the
  // dictionary. Comparing references, as with 'c' and 'cs', shows that the second read returns the
  // stored object.
  auto style = as<NSMutableDictionary>(sheet(
      "{'S':{'c':'0xFF0000', 'cs':['1 0 0','blueColor'], 'n':'0.1', 'b':'yes', 'i':'7', 'size':'3 4', 'none':null,"
      "'insets':'1 2 3 4', 'corner':'QWViewCornerStyleRounded', 's':'kKey', 'bad':[1,2], 'cornerStyle':1}}")["S"]);
  EXPECT_TRUE(equal(colorForKey(style, "c"), UIColor::redColor()));
  EXPECT_EQ(colorForKey(style, "c"), style["c"]);
  EXPECT_EQ(colorArrayForKey(style, "cs")[1], UIColor::blueColor());
  EXPECT_EQ(colorArrayForKey(style, "cs"), style["cs"]);
  // The number is parsed as a float, so 0.1 becomes about 0.1000000015 as a double. The second
  // line reads the stored number and must give the same.
  EXPECT_EQ(cgFloatForKey(style, "n"), double(0.1f));
  EXPECT_EQ(cgFloatForKey(style, "n"), double(0.1f));
  EXPECT_TRUE(boolForKey(style, "b"));
  EXPECT_EQ(integerForKey(style, "i"), 7);
  EXPECT_EQ(cgSizeForKey(style, "size"), (CGSize{3, 4}));
  EXPECT_TRUE(equal(style["size"], box(CGSize{3, 4})));
  EXPECT_EQ(edgeInsetsForKey(style, "insets"), (UIEdgeInsets{1, 2, 3, 4}));
  EXPECT_TRUE(is<QWLocalizedString>(stringForKey(style, "s")));
  EXPECT_EQ(cornerStyle(style), QWViewCornerStyleRounded);

  // The labels stand for 16 and 4, so 'A|B' gives 20, and the number then replaces the text.
  auto labels = QWEnumDefinitionFunc("E", false, "A, B", {16, 4});
  style->setObjectForKey("A|B", "mask");
  EXPECT_EQ(bitMaskValueForKeyWithEnumDescriptor(style, "mask", labels), 20);
  EXPECT_TRUE(equal(style["mask"], box(20)));

  // An explicit null counts like an absent key: objects are null, and numbers and rectangles are
  // zero.
  for (auto key : {"none", "absent"}) {
    EXPECT_FALSE(colorForKey(style, key) || stringForKey(style, key) || imageForKey(style, key));
    EXPECT_EQ(cgRectForKey(style, key), CGRect());
    EXPECT_EQ(enumValueForKeyWithEnumDescriptor(style, key, labels), 0);
  }
  Log log;
  // The value is a number, which isn't turned into a string but logged, with null as the result.
  EXPECT_FALSE(stringForKey(style, "cornerStyle"));
  EXPECT_TRUE(log.has("invalid class for string"));
  EXPECT_FALSE(imageForKey(style, "bad"));
}

// ---- views

TEST_F(Styles, SetPlainColorsOnTheViewItself) {
  // A plain color needs no background view. The view counts as opaque because the color is, even
  // though its alpha is 0.5.
  auto view = styled<UIView>("{'UIView':{'backgroundColor':'0xFF0000','alpha':0.5}}");
  EXPECT_TRUE(equal(view->backgroundColor(), UIColor::redColor()));
  EXPECT_EQ(view->alpha(), 0.5);
  EXPECT_TRUE(view->opaque());
  EXPECT_EQ(view->subviews()->count(), 0u);
  EXPECT_FALSE(styled<UIView>("{'UIView':{'backgroundColor':'1 0 0 0.5'}}")->opaque());
  // Null entries don't count as set, so they create no background view.
  EXPECT_FALSE(gradientView(styled<UIView>("{'UIView':{'cornerStyle':null,'borderShadowColor':null}}")));
}

TEST_F(Styles, DrawBordersAndGradientsBehindTheContent) {
  // The origin isn't zero, so the check of the background's frame can tell the view's bounds from
  // its frame.
  auto view = make<UIView>(CGRect{{5, 5}, {100, 40}});
  view->addSubview(make<UILabel>());
  auto style = sheet(
      "{'UIView':{'cornerStyle':'QWViewCornerStyleRounded','cornerSize':6,'borderStyle':'QWViewBorderStyleAll',"
      "'borderColor':'0xFF0000','embossTopColor':'0x00FF00','transform':{'rotation':90},'autoresizingMask':0}}");
  // The second pass must reuse the background view: the count stays at two, the label and the
  // background.
  for (int i = 0; i < 2; ++i) applyStyle(view, style);
  EXPECT_EQ(view->subviews()->count(), 2u);
  auto background = gradientView(view);
  // Index 0 is the rearmost subview, which keeps the background behind the label that was there
  // before.
  ASSERT_EQ(view->subviews()[0], background);
  EXPECT_EQ(background->corners(), uint64_t(QWStyleViewCornerTypeAll));
  EXPECT_EQ(background->borderLocation(), QWStyleViewBorderLocationAll);
  EXPECT_EQ(background->roundedCornerSize(), 6);
  EXPECT_EQ(background->frame(), view->bounds());
  EXPECT_TRUE(equal(background->embossTopColor(), UIColor::greenColor()));
  EXPECT_EQ(background->backgroundColor(), UIColor::clearColor());
  EXPECT_EQ(background->transform(), CGAffineTransform());  // not transformed twice
  // The background follows the size of the view with flexible width (2) and height (16), whatever
  // mask the style sets for the view.
  EXPECT_EQ(background->autoresizingMask(), 18);

  // One translucent color in the gradient is enough to make the background not opaque, although
  // 'backgroundColor' is.
  auto gradient = styled<UIView>(
      "{'UIView':{'backgroundGradientColors':['1 0 0','0 0 1 0.5'],"
      "'backgroundColor':'0xFF0000','borderStyle':'QWViewBorderStyleTop'}}");
  EXPECT_FALSE(gradientView(gradient)->opaque());
  EXPECT_EQ(gradientView(gradient)->borderLocation(), QWStyleViewBorderLocationTop);
}

// Labels and image views draw their own content, which a background view among their subviews
// could cover. The test therefore renders them and looks at single pixels.
TEST_F(Styles, KeepTheContentOfViewsVisible) {
  const std::string sheet =
      "{'UIView':{'backgroundColor':'0xFF0000','cornerStyle':'QWViewCornerStyleRounded','cornerSize':8,"
      "'borderStyle':'QWViewBorderStyleLeft','borderColor':'0x0000FF','borderWidth':4}}";
  auto label = styled<UILabel>(sheet);
  label->setText("\u2588\u2588\u2588\u2588\u2588\u2588\u2588\u2588\u2588\u2588");  // characters that fill their area
  auto picture = styled<UIImageView>(sheet);
  // The image is 20 points high and aligned to the top, so it covers the upper half of the view.
  // Row 10 shows the image and row 36 the background.
  picture->setImage(imageWithColorSize(UIColor::greenColor(), {100, 20}));
  picture->setContentMode(UIViewContentModeTop);
  // Draws the view into a canvas of its size and returns one pixel as red, green, blue and alpha
  // in hexadecimal.
  auto at = [](const Ref<UIView>& view, size_t x, size_t y) {
    Canvas canvas(view->bounds().size);
    view->layer()->renderInContext(canvas);
    return canvas.at(x, y);
  };
  EXPECT_EQ(at(label, 30, 20), "000000ff");
  EXPECT_EQ(at(picture, 30, 10), "00ff00ff");
  for (auto& view : {Ref<UIView>(label), Ref<UIView>(picture)}) {
    EXPECT_EQ(at(view, 30, 36), "ff0000ff");
    // The left border is 4 points wide, so x = 1 lies in it, and y = 10 is below the corner, whose
    // size is 8.
    EXPECT_EQ(at(view, 1, 10), "0000ffff") << "borders are drawn above the content";
    EXPECT_EQ(at(view, 99, 39), "00000000") << "corners are round";
    EXPECT_EQ(view->subviews()[0], gradientView(view));
    EXPECT_EQ(view->subviews()->count(), 1u);
  }
}

TEST_F(Styles, RemoveTheFormerStyle) {
  auto view = styled<UIView>("{'UIView':{'backgroundGradientColors':['0xFF0000','0x0000FF']}}");
  auto background = gradientView(view);
  // Applying the same sheet again keeps the same background view instead of creating another.
  applyStyle(view, manager->tree());
  EXPECT_EQ(gradientView(view), background);
  applyStyle(view, sheet("{'UIView':{'backgroundColor':'0x00FF00','cornerSize':3}}"));
  // The corner still needs the background view, but the gradient of the former style must be gone
  // from it.
  EXPECT_FALSE(gradientView(view)->gradientColors());
  applyStyle(view, sheet("{'UIView':{'backgroundColor':'0x00FF00'}}"));
  // A plain color is all that is left, so the background view is removed and the color moves to
  // the view.
  EXPECT_EQ(view->subviews()->count(), 0u);
  EXPECT_TRUE(equal(view->backgroundColor(), UIColor::greenColor()));
}

TEST_F(Styles, ReserveSpaceForShadows) {
  // The shadow takes 4 points at the left and top: the drawn frame starts at (4, 4) and keeps its
  // size of 100 by 40.
  const std::string style =
      "{'borderShadowColor':'0x000000','borderColor':'0xFF0000','borderStyle':'QWViewBorderStyleAll'}";
  // A QWStyleView is styled directly, other views through their background, and both must reserve
  // the same space. The reference keeps the background alive after its view, a temporary, is gone.
  for (auto& view :
       {styled<QWStyleView>("{'QWStyleView':" + style + "}"), gradientView(styled<UIView>("{'UIView':" + style + "}"))})
    EXPECT_EQ(view->drawFrame(), (CGRect{{4, 4}, {100, 40}}));
}

// Tables have separator properties of their own, which take the values, so no background view
// appears. For a plain view the same names go to the background, with a width of 1 if none is
// given.
TEST_F(Styles, SetTheSeparatorsOfTables) {
  auto table = styled<UITableView>(
      "{'UITableView':{'separatorColor':'0xFF0000','separatorStyle':'UITableViewCellSeparatorStyleSingleLineEtched'}}");
  EXPECT_TRUE(equal(table->separatorColor(), UIColor::redColor()));
  EXPECT_EQ(table->separatorStyle(), UITableViewCellSeparatorStyleSingleLineEtched);
  EXPECT_FALSE(gradientView(table));
  auto view = styled<UIView>("{'UIView':{'separatorColor':'0xFF0000','separatorStyle':'QWViewSeparatorStyleTop'}}");
  EXPECT_EQ(gradientView(view)->separatorWidth(), 1);
  EXPECT_EQ(gradientView(view)->separatorLocation(), QWStyleViewSeparatorLocationTop);
}

TEST_F(Styles, ApplyToSubviewsAndToViewsInProperties) {
  auto root = make<UIView>(CGRect{{0, 0}, {200, 200}});
  auto button = make<UIButton>(CGRect{{0, 0}, {100, 40}});
  auto named = make<UILabel>(), plain = make<UILabel>();
  // The name must be set before the style is applied, since the selector with 'title' depends on
  // it.
  viewName.set(*named, "title");
  for (auto view : {Ref<UIView>(button), Ref<UIView>(named), Ref<UIView>(plain)}) root->addSubview(view);
  // Both label selectors match the named label, and the more specific one wins: its tag is 3, not
  // 2. Nested 'titleLabel' and 'imageView' are names of properties, not classes.
  applyStyle(root, sheet("{'UIView':{'tag':1,'UILabel':{'tag':2,'text':'kText'},'UILabel[name=`title`]':{'tag':3},"
                         "'UIButton':{'titleLabel':{'tag':4},'imageView':{'tag':5}}}}"));
  EXPECT_EQ(root->tag(), 1);
  EXPECT_EQ(plain->tag(), 2);
  EXPECT_EQ(named->tag(), 3);
  EXPECT_EQ(button->titleLabel()->tag(), 4);
  EXPECT_EQ(button->imageView()->tag(), 5);
  // The path names each selector from the root down, with the backquotes of the sheet as single
  // quotes.
  EXPECT_EQ(appliedStylePath(named)->utf8(), "UIView/UILabel[name='title']");
  EXPECT_EQ(appliedStyleDescription(button->titleLabel())->utf8(),
            "Path : UIView/UIButton/titleLabel \nStyle : {\n    tag : 4\n}");
}

// The set of views already styled is passed from call to call within a pass. The second call finds
// the view in it, does nothing and returns false. This sheet is used as the style itself, so it
// has no selector.
TEST_F(Styles, ApplyToEachViewOncePerPass) {
  auto style = sheet("{'tag':3}");
  auto view = make<UIView>();
  auto applied = make<NSMutableSet>();
  EXPECT_TRUE(applyStyleToViewAppliedStackDelegate(view->isa(), style, view, applied, nullptr));
  EXPECT_FALSE(applyStyleToViewAppliedStackDelegate(view->isa(), style, view, applied, nullptr));
  EXPECT_EQ(view->tag(), 3);
}

// The values that the first view received are cached for the following ones.
TEST_F(Styles, AreCachedUntilTheyChange) {
  auto tree = sheet("{'UILabel':{'text':'kText','font':'DejaVuSans 9','layer.cornerRadius':2,'tag':'1','alpha':0.5}}");
  auto style = as<NSMutableDictionary>(tree["UILabel"]);
  auto expectStyled = [&](int64_t tag, double alpha) {
    // The first label fills the cache and the next two use it, and all three must look the same.
    // The text must still be a localized string when it comes from the cache.
    for (int i = 0; i < 3; ++i) {
      auto label = make<UILabel>();
      applyStyle(label, tree);
      EXPECT_TRUE(is<QWLocalizedString>(label->text()) && label->text()->isEqualToString("kText"));
      EXPECT_EQ(label->font()->pointSize(), 9);
      EXPECT_EQ(label->layer()->cornerRadius(), 2);
      EXPECT_EQ(label->tag(), tag);
      EXPECT_EQ(label->alpha(), alpha);
    }
  };
  expectStyled(1, 0.5);
  // Changes to the dictionary must invalidate the cache. The tag then becomes 2, and without
  // 'alpha' new labels keep the default of 1.
  style->setObjectForKey("2", "tag");
  style->removeObjectForKey("alpha");
  expectStyled(2, 1);
}

// The selector would match the parent too, but styles are applied only to the view and what lies
// below it.
TEST_F(Styles, DoNotApplyToParentViews) {
  auto parent = make<UIView>();
  auto view = make<UIView>();
  parent->addSubview(view);
  applyStyle(view, sheet("{'UIView':{'tag':7}}"));
  EXPECT_EQ(parent->tag(), 0);
}

TEST_F(Styles, AddSubviewsAndReplaceThemTheNextTime) {
  auto view = make<UIView>();
  // This view doesn't come from the style and must survive both passes.
  view->addSubview(make<UIView>());
  auto style = sheet(
      "{'UIView':{'subviews':[{'@class':'UILabel','name':'a'},{'@class':'UILabel','name':'b'}],'UILabel':{'tag':2},"
      "'cornerSize':3}}");
  for (int i = 0; i < 2; ++i) {
    applyStyle(view, style);
    // The four are the view's own subview, 'a', 'b' and the background. A second pass that added
    // instead of replacing would give more.
    ASSERT_EQ(view->subviews()->count(), 4u);  // including the background view
    EXPECT_EQ(viewWithName(view, "b")->tag(), 2);
    // The background is a view too, but must not receive the subviews that the style for UIView
    // adds.
    EXPECT_EQ(gradientView(view)->subviews()->count(), 0u);
  }
}

// Its views are null at first, so the style must create them before it can set anything on them.
class HeaderedView : public UIView {
  OBJECT(HeaderedView, UIView)
  PROPERTY(Ref<UIView>, header, setHeader)
  PROPERTY(Ref<UIView>, footer, setFooter)
  PROPERTY(Ref<UILabel>, caption, setCaption)
};
IMPLEMENT(HeaderedView)

TEST_F(Styles, CreateMissingViewsInProperties) {
  // Without '@class' the footer becomes a QWStyleView, which fits the property's type. A UIButton
  // isn't a UILabel, so the caption stays null.
  auto view = styled<HeaderedView>(
      "{'HeaderedView':{'header':{'@class':'UILabel','tag':1},'footer':{'cornerSize':2},"
      "'caption':{'@class':'UIButton','cornerSize':2}}}");
  ASSERT_TRUE(is<UILabel>(view->header()));
  EXPECT_EQ(view->header()->tag(), 1);
  // A created view starts with 100 by 100 points, not with the size of its owner, which is 100 by
  // 40.
  EXPECT_EQ(view->header()->frame(), (CGRect{{0, 0}, {100, 100}}));
  ASSERT_TRUE(is<QWStyleView>(view->footer()));
  EXPECT_EQ(as<QWStyleView>(view->footer())->roundedCornerSize(), 2);
  EXPECT_FALSE(view->caption());
}

// ---- delegates

class LastRow : public NSObject, public QWStyleDelegate {
  // Answers like a delegate for the last row of a table, which has round corners and a border only
  // at the bottom.
  OBJECT(LastRow, NSObject)
  uint64_t viewCornerStyleWithStyle(View, Style) override { return QWStyleViewCornerTypeBottom; }
  int64_t viewBorderStyleWithStyle(View, Style) override { return QWStyleViewBorderLocationBottom; }
  Ref<UIColor> separatorColorForViewWithStyle(View, Style) override { return UIColor::redColor(); }
  bool objectShouldReplaceViewWithDescriptorWithStyle(const Object&, const QWClassPropertyDescriptor& property,
                                                      Style style) override {
    // The missing first letter makes the suffix match both 'backgroundView' and
    // 'selectedBackgroundView'. Properties without a style are left alone.
    return property.name()->hasSuffix("ackgroundView") && !isEmpty(style);
  }
};
IMPLEMENT(LastRow)

TEST_F(Styles, LetTheDelegateDecideWhatDependsOnTheRow) {
  auto cell = make<UITableViewCell>();
  auto style = sheet(
      "{'UITableViewCell':{'backgroundView':{'backgroundColor':'0x0000FF','cornerStyle':'"
      "QWViewCornerStyleTableViewCell'},"
      "'selectedBackgroundView':{'backgroundColor':'0x00FF00','borderStyle':'QWViewBorderStyleTop'}}}");
  // This function takes a style that has already been chosen for the cell, so it is looked up in
  // the tree first.
  applyStyleToViewAppliedStackDelegate(cell->isa(), styleForObjectPropertyName(style, cell, nullptr), cell,
                                       make<NSMutableSet>(), make<LastRow>());
  auto normal = as<QWStyleView>(cell->backgroundView()), selected = as<QWStyleView>(cell->selectedBackgroundView());
  ASSERT_TRUE(normal && selected);
  // The corner style for table cells leaves the choice of corners to the delegate.
  EXPECT_EQ(normal->corners(), uint64_t(QWStyleViewCornerTypeBottom));
  // The delegate decides on the border only where the style has none. The selected background sets
  // its own and keeps it, as the last check shows.
  EXPECT_EQ(normal->borderLocation(), QWStyleViewBorderLocationBottom);
  EXPECT_EQ(normal->separatorColor(), UIColor::redColor());
  EXPECT_EQ(selected->borderLocation(), QWStyleViewBorderLocationTop);
}

// ---- views with boxes

TEST_F(Styles, CreateCompleteViews) {
  // Only the manager that this call fills is needed. In the box, an entry such as
  // 'UILabel':'title' gives both the class and the name of a view, and the selector below finds
  // the view by that name.
  sheet(
      "{'Card':{'@class':'UIView','backgroundColor':'0x0000FF','layout':[{'VBox':[{'UILabel':'title','text':'kTitle'},"
      "{'UIImageView':'poster'}]}],'UILabel[name=`title`]':{'textColor':'0xFF0000','cornerSize':3}},"
      "'Wrong':{'@class':'NSString'}}");
  auto card = inflateViewFromStyleWithIdFromStyleManager("Card", manager);
  auto title = as<UILabel>(viewWithName(card, "title"));
  ASSERT_TRUE(title);
  EXPECT_TRUE(equal(title->textColor(), UIColor::redColor()));
  EXPECT_EQ(gradientView(title)->roundedCornerSize(), 3);
  EXPECT_TRUE(equal(card->backgroundColor(), UIColor::blueColor()));

  auto added = make<UILabel>();
  // The name comes first, because the view is styled when the box receives it.
  viewName.set(*added, "title");
  layoutBox(card).addLayoutBox(added);
  EXPECT_TRUE(equal(added->textColor(), UIColor::redColor()));

  Log log;
  // Both failures return null: a class that isn't a view, and an id without a style. The log tells
  // them apart.
  EXPECT_FALSE(inflateViewFromStyleWithIdFromStyleManager("Wrong", manager));
  EXPECT_TRUE(log.has("the @class in style with id 'Wrong' must specify a UIView subclass"));
  EXPECT_FALSE(inflateViewFromStyleWithIdFromStyleManager("None", manager));
  EXPECT_TRUE(log.has("Style with id 'None' must specify a @class attributes with a UIView subclass"));
}

// ---- buttons, labels, fields

TEST_F(Styles, SetTheTitlesAndColorsOfEachButtonState) {
  // The width of 0 shows that the style widens the button to fit its titles, while the height of
  // 30 must stay.
  auto button = make<UIButton>(CGRect{{0, 0}, {0, 30}});
  applyStyle(button, sheet("{'UIButton':{'highlightedTitle':'a longer title','defaultTitle':'short',"
                           "'disabledTextColor':'0xFF0000','fontSize':20,'fontName':'DejaVuSans-Bold'}}"));
  EXPECT_EQ(button->titleForState(UIControlStateHighlighted)->utf8(), "a longer title");
  // 'defaultTitle' serves the states without a title of their own, such as the selected one.
  EXPECT_EQ(button->titleForState(UIControlStateSelected)->utf8(), "short");
  EXPECT_TRUE(equal(button->titleColorForState(UIControlStateDisabled), UIColor::redColor()));
  EXPECT_EQ(button->titleLabel()->font()->fontName()->utf8(), "DejaVuSans-Bold");
  EXPECT_EQ(button->titleLabel()->font()->pointSize(), 20);
  // The frame is taken before the state changes, so it must already have room for the longest
  // title, here the highlighted one.
  auto frame = button->frame();
  button->setHighlighted(true);
  EXPECT_GE(frame.size.width, button->titleLabel()->sizeThatFits({}).width);
  button->setHighlighted(false);
  EXPECT_EQ(frame.size.height, 30);
  // A shorter default title doesn't shrink the button, since the highlighted title still needs the
  // width.
  defaultTitle.set(*button, "s");
  EXPECT_EQ(button->frame(), frame);

  auto field = styled<UITextField>("{'UITextField':{'fontSize':9}}");
  EXPECT_EQ(field->font()->pointSize(), 9);
  // An unknown font name doesn't discard the size, which still applies.
  auto label = styled<UILabel>("{'UILabel':{'fontName':'NoSuchFont','fontSize':9}}");
  EXPECT_EQ(label->font()->pointSize(), 9);
}

// ---- changes while a style is applied

// A view that runs a block when its style is applied.
class RestlessView : public UIView {
  // Setting the tag is part of applying the style, so the block runs in the middle of the pass,
  // with views after this one still to come.
  OBJECT(RestlessView, UIView)
  void setTag(int64_t tag) override {
    super::setTag(tag);
    // The block is taken out before it runs, so a block that applies the style again, and thereby
    // sets the tag, can't call itself without end.
    if (meanwhile) std::exchange(meanwhile, nullptr)();
  }
  std::function<void()> meanwhile;
};
IMPLEMENT(RestlessView)

TEST_F(Styles, SurviveChangesWhileTheyAreApplied) {
  const std::string text = "{'UIView':{'tag':1,'cornerSize':3,'alpha':0.5},'UILabel':{'tag':2}}";
  auto root = make<UIView>();
  auto restless = make<RestlessView>();
  root->addSubview(restless);
  root->addSubview(make<UILabel>());
  auto expectStyled = [&](std::function<void()> meanwhile) {
    // Forgets the styles of the previous round, so that each round applies its style anew.
    for (auto& view : root->subviews()) appliedStyle.set(*view, nullptr);
    restless->meanwhile = std::move(meanwhile);
    auto last = as<UIView>(root->subviews()->lastObject());
    // The label comes after the restless view. Its tag is reset, so a 2 proves that the pass went
    // on to it after the block ran.
    last->setTag(0);
    sheet(text);
    applyStyle(root, manager->tree());
    EXPECT_EQ(last->tag(), 2);
    EXPECT_FALSE(restless->meanwhile);
  };
  expectStyled([&] { applyStyle(root, manager->tree()); });
  expectStyled([&] { manager->loadContentOfFile(folder.write("more.style", "{'UILabel':{'tag':2}}")); });
  expectStyled([&] { manager->reloadAfterDelay(); });
  // The pass must keep alive what it uses, since the block drops the test's reference to the
  // manager.
  expectStyled([&] { manager = nullptr; });
  // This round comes last because it takes the restless view out of the root. The local reference
  // keeps the view alive while its own setter is still running.
  expectStyled([&] {
    restless->removeFromSuperview();
    restless->meanwhile = nullptr;
  });
}

TEST_F(Styles, StopAtCircularViews) {
  Log log;
  // The style for UIView creates further UIViews, which match the same style again. The first
  // level must still be complete when the recursion is cut off.
  auto view = styled<UIView>("{'UIView':{'layout':[{'UIView':'a'}],'subviews':[{'@class':'UIView','name':'b'}]}}");
  EXPECT_TRUE(viewWithName(view, "a") && viewWithName(view, "b"));
  EXPECT_TRUE(log.has("leads back to itself"));
}

// ---- faulty style sheets

TEST_F(Styles, ReportMisspeltNames) {
  Log log;
  styled<UILabel>(
      "{'UILable':{'tag':1},'small2':{'tag':1},'UILabel':{'textColour':'redColor','cornerStlye':1,'numberOfLines':2,"
      "'title':'for another','textAlignment':'NSTextAligmentCenter'}}");
  // The whole log is compared, so 'small2', 'numberOfLines' and 'title' must pass without a line.
  EXPECT_EQ(log.lines,
            (std::vector<std::string>{"'UILable' names no class. Is 'UILabel' meant?",
                                      "'textColour' in the style 'UILabel' sets nothing. Is 'textColor' meant?",
                                      "'cornerStlye' in the style 'UILabel' sets nothing. Is 'cornerStyle' meant?",
                                      "'textAlignment' in the style 'UILabel' is left out: 'NSTextAligmentCenter' "
                                      "isn't a label of UITextAlignment"}));
}

TEST_F(Styles, SkipInvalidValues) {
  Log log;
  auto style = sheet(
      "{'UILabel':{'textColor':'Colors.rde','fontSize':'big','frame':'left','alpha':'half','cornerSize':'small',"
      "'backgroundGradientColors':['redColor','rde'],'numberOfLines':'2',"
      "'subviews':[{'@class':'UILabel','name':'inner','textColor':'rde','tag':3}]}}");
  for (int i = 0; i < 2; ++i) {
    // The plain label supplies the default values that must remain where an entry is invalid.
    auto label = make<UILabel>(CGRectMake(0, 0, 100, 40)), plain = make<UILabel>();
    applyStyle(label, style);
    EXPECT_TRUE(equal(label->textColor(), plain->textColor()));
    EXPECT_TRUE(equal(label->font(), plain->font()));
    EXPECT_EQ(label->frame(), CGRectMake(0, 0, 100, 40));
    EXPECT_EQ(label->alpha(), 1);
    // One invalid color rules out the whole gradient, so together with the invalid corner size
    // nothing is left that needs a background view.
    EXPECT_FALSE(gradientView(label));
    // The valid entries next to the invalid ones still apply, including a number written as a
    // string.
    EXPECT_EQ(label->numberOfLines(), 2);
    auto inner = as<UILabel>(viewWithName(label, "inner"));
    EXPECT_TRUE(equal(inner->textColor(), plain->textColor()));
    EXPECT_EQ(inner->tag(), 3);
  }
  EXPECT_TRUE(log.has("'textColor' in the style 'UILabel' is left out: 'Colors.rde' isn't a color"));
  EXPECT_TRUE(log.has("'fontSize' in the style 'UILabel' is left out: 'big' isn't a number"));
  EXPECT_EQ(std::count_if(log.lines.begin(), log.lines.end(),
                          [](auto& line) { return line.find("in the style") != line.npos; }),
            6)
      << "each value is reported once";
}

// Nearly all entries have a value of the wrong kind or lead nowhere. The title and the alpha are
// valid and show that none of the others ends the pass.
TEST_F(Styles, ContinueAfterInvalidEntries) {
  Log log;
  auto view = styled<UIButton>(
      "{'UIButton':{'backgroundImage':5,'tag':{},'frame':[1],'titleLabel.nothing.more':1,'font':{'a':1},"
      "'backgroundColor':['a','b'],'subviews':[{'@class':'NoClass'},{'@class':'NSString'},7],'contentMode':99,"
      "'separatorColor':{},'separatorWidth':'1e999','cornerSize':-4,'nothing':{},'hidden':[],'alpha':0.5,"
      "'superview':{'@class':'UIView'},'layer':7,'defaultTitle':'fine'}}");
  EXPECT_EQ(view->titleForState(UIControlStateNormal)->utf8(), "fine");
  // Here the alpha is found on the background view, whereas a view with just a plain color takes
  // it itself.
  EXPECT_EQ(gradientView(view)->alpha(), 0.5);
}

}  // namespace
