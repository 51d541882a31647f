#include <climits>
#include <random>

#include "framework/Classes/Foundation/Private/QWResourceManager+UIUpdate.h"
#include "framework/Classes/Foundation/Public/Conversion/NSValueTransformer+QWAddition.h"
#include "framework/Classes/Styles/QWStyleManager.h"
#include "framework/Classes/UI/Public/Table/Form/QWFormSection+PropertyGrid.h"
#include "framework/Classes/UI/Public/Table/Form/QWFormTableViewController.h"
#include "framework/Classes/UI/Public/Table/Properties/QWMultilineNSStringPropertyCellController.h"
#include "framework/Classes/UI/Public/Table/Properties/QWNSNumberPropertyCellController.h"
#include "framework/Classes/UI/Public/Table/Properties/QWTableViewCellController+PropertyGrid.h"
#include "framework/Classes/UI/Public/Table/Properties/StructurePropertyRows.h"
#include "framework/Classes/UI/Public/Views/UIView+Positioning.h"
#include "platform/Foundation/DeviceProfile.h"
#include "platform/Foundation/Web/NSURL.h"
#include "platform/UIKit/Text/Keyboard.h"
#include "tests/Finger.h"
#include "tests/framework/Foundation/CascadingTree/Trees.h"

namespace {

class Print : public QWObject {
  OBJECT(Print, QWObject)
  PROPERTY(String, title, setTitle, Copy)
  PROPERTY(String, notes, setNotes, Copy, MultiLine)
  PROPERTY(Ref<NSURL>, link, setLink)
  PROPERTY(int, copies, setCopies)
  PROPERTY(double, share, setShare)
  PROPERTY(int64_t, minutes, setMinutes)
  PROPERTY(bool, sound, setSound)
  PROPERTY(CGRect, place, setPlace)
  PROPERTY(CGAffineTransform, turn, setTurn)
  PROPERTY(Ref<UIColor>, tint, setTint)
  PROPERTY(Ref<Print>, original, setOriginal)
  void titleExtendedAttributes(QWPropertyExtendedAttributes& attributes) {
    attributes.setMinimumLength(2);
    attributes.setMaximumLength(5);
  }
  OPERATION("titleExtendedAttributes:", titleExtendedAttributes)
  void minutesExtendedAttributes(QWPropertyExtendedAttributes& attributes) {
    attributes.setPlaceholderValue(as<NSNumber>(box(10)));
  }
  OPERATION("minutesExtendedAttributes:", minutesExtendedAttributes)
};
IMPLEMENT(Print)

class TypedRows : public testing::Test, protected Screen {
 protected:
  ~TypedRows() override {
    window->setHidden(true);
    DeviceProfile::current() = DeviceProfile::tablet();
  }
  void show(const Array& names) {
    section = sectionWithObjectPropertiesHeaderTitle(print, names, "");
    window->setRootViewController(make<QWFormTableViewController>(arrayOf(section)));
    clock.step(1);
  }
  template <class R>
  Ref<R> row(uint64_t index) {
    return as<R>(section->cellControllers()[index]);
  }
  // Replaces the row's text.
  void typeInto(const Ref<QWTextInputPropertyCellController>& row, const std::string& text) {
    ASSERT_TRUE(row->becomeFirstResponder());
    press(KeyInput::Key::Text, "a", false, true);  // selects the whole text
    press(KeyInput::Key::Backspace);
    type(text);
  }
  Ref<Print> print = make<Print>();
  Ref<QWFormSection> section;
};

TEST_F(TypedRows, StoreEachCharacterAndObserveTheProperty) {
  print->setTitle("Tides");
  show(arrayOf("title", "copies"));
  auto title = row<QWNSStringPropertyCellController>(0);
  auto field = title->textField();
  EXPECT_EQ(field->text()->utf8(), "Tides");
  ASSERT_TRUE(title->becomeFirstResponder());
  EXPECT_EQ(field->returnKeyType(), UIReturnKeyNext);
  type("x");  // the text has reached its maximum length
  EXPECT_EQ(print->title()->utf8(), "Tides");
  for (int i = 0; i < 5; ++i) press(KeyInput::Key::Backspace);
  EXPECT_EQ(print->title()->utf8(), "Ti");
  press(KeyInput::Key::Return);
  clock.step(1);
  EXPECT_TRUE(row<QWNSNumberPropertyCellController>(1)->textField()->isFirstResponder());
  print->setTitle("Ebb");
  EXPECT_EQ(field->text()->utf8(), "Ebb");
  title->setReadOnly(true);
  EXPECT_TRUE(field->hidden());
  print->setTitle("Flow");
  EXPECT_EQ(title->detailText()->utf8(), "Flow");
}

// Otherwise the keyboard would offer to continue with a row that can't be edited, and would never submit the form.
TEST_F(TypedRows, EndWithTheLastEditableRow) {
  show(arrayOf("title", "notes", "copies"));
  for (uint64_t i : {2, 1}) row<QWPropertyTableViewCellController>(i)->setReadOnly(true);
  auto title = row<QWNSStringPropertyCellController>(0);
  ASSERT_TRUE(title->becomeFirstResponder());
  EXPECT_EQ(title->textField()->returnKeyType(), UIReturnKeyDone);
}

TEST_F(TypedRows, LetBlocksDecide) {
  show(arrayOf("title"));
  auto title = row<QWNSStringPropertyCellController>(0);
  title->setEnableNavigationToolbar(true);
  title->setTextInputFormatterBlock([](const Object& input, NSRange, const String& typed) {
    as<UITextField>(input)->setText(typed->uppercaseString());
    return false;
  });
  bool isDone = false;
  title->setReturnKeyBlock([&](auto&) { isDone = true; });
  ASSERT_TRUE(title->becomeFirstResponder());
  EXPECT_TRUE(title->textField()->inputAccessoryView());
  type("q");
  EXPECT_EQ(print->title()->utf8(), "Q");
  press(KeyInput::Key::Return);
  EXPECT_TRUE(isDone);
}

TEST_F(TypedRows, ShowTheirToolbarDuringInput) {
  show(arrayOf("notes", "title"));
  auto notes = row<QWMultilineNSStringPropertyCellController>(0);
  notes->setEnableNavigationToolbar(true);
  for (auto next : {"Next", "Done"}) {
    ASSERT_TRUE(notes->becomeFirstResponder());
    clock.step(1);
    EXPECT_TRUE(finger.canReach(next));
    notes->textView()->resignFirstResponder();
    EXPECT_FALSE(notes->textView()->inputAccessoryView()) << "the cell may be reused by another row";
    if (section->count() > 1) section->removeCellControllerAtIndex(1);
  }
}

TEST_F(TypedRows, AcceptNumbersInUsualNotations) {
  show(arrayOf("copies", "share", "minutes"));
  auto copies = row<QWNSNumberPropertyCellController>(0), share = row<QWNSNumberPropertyCellController>(1),
       minutes = row<QWNSNumberPropertyCellController>(2);
  typeInto(copies, "99999999999");
  EXPECT_EQ(print->copies(), INT_MAX);
  print->setCopies(3);  // changed by other code: the typed text stays
  EXPECT_EQ(copies->textField()->text()->utf8(), "99999999999");
  typeInto(share, "1,5");
  EXPECT_EQ(print->share(), 1.5);
  EXPECT_EQ(copies->textField()->text()->utf8(), "3");
  typeInto(minutes, "100");
  EXPECT_EQ(print->minutes(), 100);
  typeInto(minutes, "10");
  EXPECT_EQ(minutes->textField()->text()->utf8(), "10");
  minutes->textField()->resignFirstResponder();
  EXPECT_EQ(minutes->textField()->text()->utf8(), "") << "the placeholder replaces this value";
  auto paste = [&](const char* text) {
    copies->textField()->setText(text);
    copies->textField()->sendActionsForControlEvents(UIControlEventEditingChanged);
  };
  ASSERT_TRUE(copies->becomeFirstResponder());
  paste("-99999999999");
  EXPECT_EQ(print->copies(), INT_MIN);
  for (auto text : {"x", "NaN", "\u221e"}) {
    print->setCopies(3);
    paste(text);
    EXPECT_EQ(print->copies(), 0) << text;
  }
}

TEST_F(TypedRows, DoNotOverlapTheirFieldWithTheLabel) {
  show(arrayOf("copies"));
  auto copies = row<QWNSNumberPropertyCellController>(0);
  copies->setText("How many copies of it were made in the first place");
  copies->tableViewCell()->layoutIfNeeded();
  auto label = copies->tableViewCell()->textLabel()->frame();
  EXPECT_FALSE(CGRectIntersectsRect(label, copies->textField()->frame()));
}

TEST_F(TypedRows, SwitchBooleans) {
  show(arrayOf("sound"));
  auto sound = row<QWNSNumberPropertyCellController>(0);
  ASSERT_TRUE(sound->toggleSwitch());
  EXPECT_EQ(sound->tableViewCell()->accessoryView(), sound->toggleSwitch());
  sound->toggleSwitch()->setOnAnimated(true, false);
  sound->toggleSwitch()->sendActionsForControlEvents(UIControlEventValueChanged);
  EXPECT_TRUE(print->sound());
  print->setSound(false);
  EXPECT_FALSE(sound->toggleSwitch()->on());
  sound->setReadOnly(true);
  EXPECT_FALSE(sound->tableViewCell()->accessoryView());
  EXPECT_EQ(sound->detailText()->utf8(), "NO");

  sound->setReadOnly(false);
  auto form = as<QWFormTableViewController>(window->rootViewController());
  auto formerCell = sound->tableViewCell();
  for (bool hides : {true, false}) form->setSectionsHidden(arrayOf(section), hides);
  formerCell->setNeedsLayout();
  clock.step(0.1);
  EXPECT_NE(sound->tableViewCell(), formerCell);
  EXPECT_TRUE(sound->toggleSwitch()->isDescendantOfView(sound->tableViewCell()))
      << "the switch belongs to the new cell while the former one fades out";

  sound->setCellStyle(QWTableViewCellStyleIPadForm);  // aligned with the values of other rows
  sound->setReadOnly(false);
  EXPECT_TRUE(sound->toggleSwitch()->isDescendantOfView(sound->tableViewCell()->contentView()));
  sound->setReadOnly(true);
  EXPECT_FALSE(sound->toggleSwitch()->superview());
  sound->setReadOnly(false);
  section->removeAllCellControllers();
  clock.step(1);
  EXPECT_FALSE(sound->toggleSwitch()->superview()) << "the cell may be reused by other rows";
}

TEST_F(TypedRows, GrowWithLongTexts) {
  show(arrayOf("notes", "link"));
  auto notes = row<QWMultilineNSStringPropertyCellController>(0),
       link = row<QWMultilineNSStringPropertyCellController>(1);
  auto height = [&] { return notes->tableViewCell()->frame().size.height; };
  auto before = height();
  ASSERT_TRUE(notes->becomeFirstResponder());
  type("one");
  press(KeyInput::Key::Return);
  clock.step(1);
  EXPECT_EQ(print->notes()->utf8(), "one\n");
  EXPECT_GT(height(), before + 10);
  print->setNotes("by others");
  EXPECT_EQ(notes->textView()->text()->utf8(), "one\n");
  ASSERT_TRUE(link->becomeFirstResponder());
  EXPECT_EQ(notes->textView()->text()->utf8(), "by others");
  type("http://a.b/c");
  EXPECT_EQ(print->link()->absoluteString()->utf8(), "http://a.b/c");
}

TEST_F(TypedRows, UseTheFontOfTheStyleSheetForLongTexts) {
  TreeFolder folder;
  auto styles = QWStyleManager::defaultManager();
  styles->loadContentOfFile(
      folder.write("look.style", "{'QWFormTableViewController':{'QWTextView':{'font':'Helvetica 50'}}}"));
  show(arrayOf("notes"));
  auto text = row<QWMultilineNSStringPropertyCellController>(0)->textView();
  EXPECT_EQ(text->font()->pointSize(), 50);
  EXPECT_GT(text->frame().size.height, 50);
  styles->setTree(nullptr);
}

TEST_F(TypedRows, ScrollToTheCaretInALongText) {
  std::string lines;
  for (int i = 0; i < 60; ++i) lines += "line\n";
  print->setNotes(lines);
  show(arrayOf("notes"));
  auto notes = row<QWMultilineNSStringPropertyCellController>(0);
  auto isCaretVisible = [&] {
    clock.step(1);
    auto text = notes->textView();
    auto caret = text->convertRectToView(text->caretRectForPosition(text->selectedTextRange()->end()), nullptr);
    auto visibleHeight = height(*window) - Keyboard::current().heightInWindow(window);
    return caret.origin.y >= 0 && CGRectGetMaxY(caret) <= visibleHeight;
  };
  ASSERT_TRUE(notes->becomeFirstResponder());
  EXPECT_TRUE(isCaretVisible()) << "the caret is at the end";
  notes->textView()->setSelectedRange({0, 0});
  type("x");
  EXPECT_TRUE(isCaretVisible()) << "the caret is at the start";
}

TEST_F(TypedRows, KeepTheCaretVisibleInALongText) {
  std::string lines;
  for (int i = 0; i < 60; ++i) lines += "line\n";
  print->setNotes(lines);
  show(arrayOf("notes"));
  auto text = row<QWMultilineNSStringPropertyCellController>(0)->textView();
  auto caret = [&] { return text->caretOnScreen().origin.y; };
  constexpr CGFloat touched = 80;
  finger.tap({250, touched});
  clock.step(1);
  EXPECT_NEAR(caret(), touched, 30) << "the touched line doesn't move";
  for (int i = 0; i < 40; ++i) {  // as if the key was held down
    press(KeyInput::Key::Return);
    clock.step(0.04);
    ASSERT_LT(caret(), height(*window) - Keyboard::current().heightInWindow(window)) << i;
  }
}

TEST_F(TypedRows, AcceptATapWhileTheirFormBouncesBack) {
  std::vector<Object> names(20, String("notes"));
  show(make<NSArray>(std::move(names)));
  auto text = row<QWMultilineNSStringPropertyCellController>(2)->textView();
  auto top = [&] { return text->frameOnScreen().origin.y; };
  finger.drag({300, 100}, {300, 300}, 0.5);
  clock.step(0.4);
  auto center = Finger::middleOf(*text);
  finger.down(center);
  auto topBefore = top();
  finger.move({center.x + 8, center.y});
  finger.up();
  EXPECT_NEAR(top(), topBefore, 10) << "the form continues to move";
  clock.step(1);
  EXPECT_TRUE(text->isFirstResponder());
}

TEST_F(TypedRows, HideThePlaceholderDuringComposition) {
  show(arrayOf("notes"));
  auto notes = row<QWMultilineNSStringPropertyCellController>(0);
  ASSERT_TRUE(notes->becomeFirstResponder());
  auto placeholder = notes->textView()->placeholderLabel();
  EXPECT_FALSE(placeholder->hidden());
  notes->textView()->setComposedText("e", {1, 0});
  EXPECT_TRUE(placeholder->hidden());
  notes->textView()->setComposedText("", {});
  clock.step();
  EXPECT_FALSE(placeholder->hidden());
}

TEST_F(TypedRows, ShowANewProperty) {
  print->setTitle("Tides");
  print->setSound(true);
  show(arrayOf("title", "sound"));
  auto other = make<Print>();
  other->setTitle("Ebb");
  auto title = row<QWNSStringPropertyCellController>(0);
  auto sound = row<QWNSNumberPropertyCellController>(1);
  ASSERT_TRUE(title->becomeFirstResponder());
  title->setValue(make<QWProperty>(other, "title"));
  sound->setValue(make<QWProperty>(other, "sound"));
  EXPECT_FALSE(title->textField()->isFirstResponder()) << "the input belonged to the former property";
  EXPECT_FALSE(sound->toggleSwitch()->on());
  ASSERT_TRUE(title->becomeFirstResponder());
  type("b");
  EXPECT_EQ(other->title()->utf8(), "Ebbb");
  EXPECT_EQ(print->title()->utf8(), "Tides");
}

TEST_F(TypedRows, ObserveTheKeyPathToTheirProperty) {
  auto first = make<Print>(), second = make<Print>();
  second->setSound(true);
  print->setOriginal(first);
  show(arrayOf("original.title", "original.sound"));
  auto title = row<QWNSStringPropertyCellController>(0);
  auto sound = row<QWNSNumberPropertyCellController>(1);
  ASSERT_TRUE(title->becomeFirstResponder());
  type("a");
  print->setOriginal(second);
  type("b");  // this was still meant for the first title
  EXPECT_FALSE(second->title());
  EXPECT_TRUE(sound->toggleSwitch()->on());
  ASSERT_TRUE(title->becomeFirstResponder());
  type("c");
  EXPECT_EQ(second->title()->utf8(), "c");

  print->setOriginal(nullptr);
  EXPECT_FALSE(title->becomeFirstResponder());
  EXPECT_FALSE(sound->tableViewCell()->accessoryView());
  EXPECT_EQ(sound->text()->utf8(), "sound");
  print->setOriginal(first);
  EXPECT_EQ(title->textField()->text()->utf8(), "a");
  EXPECT_TRUE(title->becomeFirstResponder());
}

TEST_F(TypedRows, KeepTheInputWhenTheLanguageChanges) {
  window->setFrame(CGRectMake(0, 0, 320, 300));  // leaves less space above the keyboard
  show(arrayOf("copies", "notes", "link", "share", "minutes", "place", "title", "copies"));
  auto list = as<QWFormTableViewController>(window->rootViewController());
  list->scrollToRowAtIndexPathAnimated(NSIndexPath::indexPathForRowInSection(6, 0), false);
  clock.step();
  ASSERT_TRUE(row<QWNSStringPropertyCellController>(6)->becomeFirstResponder());
  type("Ti");
  clock.step(1);
  resourceManagerReloadUI(*list);
  clock.await([&] { return list->tableViewHasBeenReloaded(); });
  type("de");
  EXPECT_EQ(print->title()->utf8(), "Tide");
}

TEST_F(TypedRows, ShowAValueThatIsNoProperty) {
  auto row = make<QWNSNumberPropertyCellController>();
  row->setValue(box(7));
  auto colour = make<QWUIColorPropertyCellController>();
  colour->setValue(UIColor::colorWithWhiteAlpha(0.25, 1));
  auto entry =
      cellControllerWithProperty(QWProperty::propertyWithDictionaryKey(dictionaryOf({{"age", box(8)}}), "age"));
  auto rows = arrayOf(row, colour, entry);
  window->setRootViewController(
      make<QWFormTableViewController>(arrayOf(QWFormSection::sectionWithCellControllers(rows))));
  clock.step(1);
  EXPECT_EQ(as<UILabel>(colour->tableViewCell()->viewWithTag(8725))->text()->utf8(), "0.25");
  EXPECT_EQ(entry->detailText()->utf8(), "8");
  EXPECT_EQ(row->detailText()->utf8(), "7");
  EXPECT_EQ(row->text()->utf8(), "");
  EXPECT_FALSE(row->becomeFirstResponder());
}

// Only the number that was typed is stored. The others keep the values that they have at that time.
TEST_F(TypedRows, EditSingleNumbersOfAValue) {
  print->setPlace({{1, 2}, {30, 40}});
  print->setTurn({0, 2, -1, 0, 5, 6});
  print->setTint(UIColor::colorWithWhiteAlpha(0.5, 1));
  window->setFrame(CGRectMake(0, 0, 320, 900));
  show(arrayOf("place", "turn", "tint"));
  auto typeAt = [&](uint64_t index, int64_t line, const std::string& text) {
    auto field = as<UITextField>(row<QWTableViewCellController>(index)->tableViewCell()->viewWithTag(8723 + 3 * line));
    ASSERT_TRUE(field->becomeFirstResponder());
    press(KeyInput::Key::Text, "a", false, true);
    press(KeyInput::Key::Backspace);
    type(text.substr(0, 1));
    print->setPlace({{7, 2}, print->place().size});  // changed by other code
    type(text.substr(1));
  };
  typeAt(0, 0, "55,5");  // the height
  EXPECT_EQ(print->place(), CGRectMake(7, 2, 30, 55.5));
  typeAt(0, 1, "0.5");  // the width
  EXPECT_EQ(print->place(), CGRectMake(7, 2, 1, 55.5));
  typeAt(1, 4, "8");  // x
  EXPECT_NEAR(print->turn().b, 2, 1e-9);
  EXPECT_NEAR(print->turn().c, -1, 1e-9);
  EXPECT_EQ(print->turn().tx, 8);
  for (CGAffineTransform turn : {CGAffineTransform{1, 0, 0, -1, 0, 0}, {0, 0, -3, 0, 0, 0}}) {  // mirrored, flattened
    print->setTurn(turn);
    typeAt(1, 4, "8");
    EXPECT_NEAR(print->turn().c, turn.c, 1e-9);
    EXPECT_NEAR(print->turn().d, turn.d, 1e-9);
  }
  typeAt(1, 2, "30");  // the angle
  row<QWPropertyTableViewCellController>(1)->setReadOnly(true);
  EXPECT_FALSE(window->firstResponder()) << "a read-only row loses the focus";
  EXPECT_EQ(as<UILabel>(row<QWTableViewCellController>(1)->tableViewCell()->viewWithTag(8731))->text()->utf8(), "30");
  typeAt(2, 3, "0.25");  // alpha
  EXPECT_TRUE(print->tint()->isEqual(UIColor::colorWithRedGreenBlueAlpha(0.5, 0.5, 0.5, 0.25)));
  print = make<Print>();
  row<QWPropertyTableViewCellController>(2)->setValue(make<QWProperty>(print, "tint"));
  typeAt(2, 3, "1");
  EXPECT_TRUE(print->tint()->isEqual(UIColor::colorWithRedGreenBlueAlpha(0, 0, 0, 1)))
      << "the other components aren't those of the former print";
}

// The viewer types and moves between rows, while other code changes the same values and the rows are scrolled out and
// back.
TEST_F(TypedRows, ShowTheCurrentValuesAfterAnyChanges) {
  for (unsigned seed = 0; seed < 30; ++seed) {
    std::mt19937 random(seed);
    auto randomBelow = [&](int n) { return int(random() % unsigned(n)); };
    print = make<Print>();
    window->setFrame(CGRectMake(0, 0, 320, 200));
    show(arrayOf("title", "notes", "copies", "share", "minutes", "sound", "place", "title", "copies"));
    auto table = as<QWFormTableViewController>(window->rootViewController())->tableView();
    auto other = make<Print>();
    for (int step = 0; step < 60; ++step) {
      auto randomRow = row<QWPropertyTableViewCellController>(uint64_t(randomBelow(9)));
      switch (randomBelow(10)) {
        case 0: print->setTitle(std::to_string(randomBelow(100))); break;
        case 1: print->setNotes("by others\n" + std::to_string(randomBelow(9))); break;
        case 2: print->setCopies(randomBelow(50)), print->setMinutes(randomBelow(2) ? 10 : 7); break;
        case 3: print->setPlace({{1.0 * randomBelow(9), 2}, {3, 4}}); break;
        case 4: randomRow->setReadOnly(randomBelow(2)); break;
        case 5: table->setContentOffset({0, 1.0 * randomBelow(300)}); break;
        case 6: randomRow->becomeFirstResponder(); break;
        case 7: press(KeyInput::Key::Backspace); break;
        case 8:
          randomRow->setValue(make<QWProperty>(randomBelow(2) ? print : other, randomRow->objectProperty()->name()));
          break;
        default: type(std::string(1, "1,5.x"[randomBelow(5)]));
      }
      clock.step(0.1 * randomBelow(3));
    }
    window->endEditing(true);
    window->setFrame(CGRectMake(0, 0, 320, 1200));
    clock.step(1);
    for (uint64_t i = 0; i < 9; ++i) {
      auto each = row<QWPropertyTableViewCellController>(i);
      auto property = each->objectProperty();
      auto text = [&](const Object& value) {
        auto shown = value ? as<NSString>(transformToClass(value, &NSString::theClass())) : String();
        return shown ? shown->utf8() : "";
      };
      auto input = each->tableViewCell()->contentView()->viewWithTag(50000);
      std::string visibleText = input && !input->hidden() ? text(input->valueForKey("text")) : text(each->detailText());
      if (property->name()->isEqual("sound") || property->name()->isEqual("place")) continue;
      bool isNone = !each->readOnly() && property->name()->isEqual("minutes") && property->value()->isEqual(box(10));
      EXPECT_EQ(visibleText, isNone ? "" : text(property->value())) << property->name()->utf8() << ", seed " << seed;
    }
    if (HasFailure()) return;
  }
}

}  // namespace
