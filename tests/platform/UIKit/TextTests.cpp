#include <gtest/gtest.h>

#include <algorithm>

#include "platform/Foundation/NSNotificationCenter.h"
#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/Device/UIPasteboard.h"
#include "platform/UIKit/Gestures/UILongPressGestureRecognizer.h"
#include "platform/UIKit/Text/UITextField.h"
#include "platform/UIKit/Text/UITextView.h"
#include "platform/UIKit/Views/UILabel.h"
#include "tests/Finger.h"
#include "tests/platform/Graphics/Canvas.h"

namespace {

using Key = KeyInput::Key;

// A delegate of text controls that records its calls and returns what the test has set.
class TextRecorder : public NSObject, public UITextFieldDelegate, public UITextViewDelegate {
  OBJECT(TextRecorder, NSObject)
  using Field = const Ref<UITextField>&;
  using View = const Ref<UITextView>&;
  bool textFieldShouldBeginEditing(Field) override { return note("may begin", allowsBeginning); }
  void textFieldDidBeginEditing(Field) override { note("began"); }
  bool textFieldShouldEndEditing(Field field) override {
    if (removesField) field->removeFromSuperview();
    return note("may end", allowsEnding);
  }
  void textFieldDidEndEditing(Field) override { note("ended"); }
  bool textFieldShouldChangeCharactersInRangeReplacementString(Field field, NSRange range,
                                                               const String& text) override {
    note(format("%@ %d+%d '%@'", field->text(), int(range.location), int(range.length), text)->utf8());
    if (replacement) field->setText(replacement);
    return allowsChanges;
  }
  bool textFieldShouldClear(Field) override { return note("may clear"); }
  bool textFieldShouldReturn(Field) override { return note("return"); }

  bool textViewShouldBeginEditing(View) override { return note("may begin", allowsBeginning); }
  void textViewDidBeginEditing(View) override { note("began"); }
  bool textViewShouldEndEditing(View) override { return note("may end", allowsEnding); }
  void textViewDidEndEditing(View) override { note("ended"); }
  bool textViewShouldChangeTextInRangeReplacementText(View, NSRange range, const String& text) override {
    return note(format("%d+%d '%@'", int(range.location), int(range.length), text)->utf8(), allowsChanges);
  }
  void textViewDidChange(View view) override {
    note("changed");
    if (growsWithText) view->setFrame({view->frame().origin, view->contentSize()});
  }
  void scrollViewDidScroll(ScrollView view) override {
    largestOffset = std::max(largestOffset, view->contentOffset().y);
  }

  void posted(const Ref<NSNotification>&) { note("posted"); }
  void edited() { note("edited"); }
  OPERATION("posted:", posted)
  OPERATION("edited", edited)

  bool note(const std::string& call, bool answer = true) {
    calls += call + ", ";
    return answer;
  }
  std::string calls;
  bool allowsBeginning = true, allowsEnding = true, allowsChanges = true, growsWithText = false, removesField = false;
  CGFloat largestOffset = 0;
  String replacement;
};
IMPLEMENT(TextRecorder)

class TextControls : public testing::Test, protected Screen {
 protected:
  TextControls() {
    field->setDelegate(editor);
    view->setDelegate(editor);
    window->addSubview(field);
    window->addSubview(view);
  }
  ~TextControls() override { NSNotificationCenter::defaultCenter()->removeObserver(editor); }
  std::string takeCalls() { return std::exchange(editor->calls, {}); }
  void edit(const char* text) {
    field->becomeFirstResponder();
    field->setText(text);
    clock.step();
    takeCalls();
  }

  Ref<UITextField> field = make<UITextField>(CGRectMake(0, 0, 200, 30));
  Ref<UITextView> view = make<UITextView>(CGRectMake(0, 50, 200, 60));
  Ref<TextRecorder> editor = make<TextRecorder>();
};

TEST_F(TextControls, AskTheirDelegateBeforeEachEditAndNotifyItAfterwards) {
  NSNotificationCenter::defaultCenter()->addObserverSelectorNameObject(
      editor, "posted:", UITextFieldTextDidChangeNotification, field);
  field->addTargetActionForControlEvents(editor, "edited", UIControlEventEditingChanged);
  finger.tap({100, 15});
  EXPECT_TRUE(field->isEditing());
  EXPECT_EQ(takeCalls(), "may begin, began, ");

  type("ab");
  EXPECT_EQ(takeCalls(), " 0+0 'a', posted, edited, a 1+0 'b', posted, edited, ");
  press(Key::Backspace);
  EXPECT_EQ(field->text()->utf8(), "a");
  EXPECT_EQ(takeCalls(), "ab 1+1 '', posted, edited, ");
  editor->allowsChanges = false;
  type("x");
  EXPECT_EQ(field->text()->utf8(), "a");
  EXPECT_EQ(takeCalls(), "a 1+0 'x', ");
  field->setText("set");
  EXPECT_EQ(takeCalls(), "") << "changes by code must not be reported";

  // A delegate may set a text of its own instead, and place the caret.
  editor->replacement = "(123) 4";
  type("4");
  EXPECT_EQ(field->text()->utf8(), "(123) 4");
  auto position = field->positionFromPositionOffset(field->beginningOfDocument(), 2);
  field->setSelectedTextRange(field->textRangeFromPositionToPosition(position, position));
  // A delegate may also allow a change although the text has become shorter in the meantime.
  field->setText("(123) 4");
  field->setSelectedTextRange(make<UITextRange>(NSMakeRange(1, 6)));
  editor->replacement = "(1";
  editor->allowsChanges = true;
  type("9");
  EXPECT_EQ(field->text()->utf8(), "(9");
  editor->replacement = nullptr;
  field->setText("(123) 4");
  field->setSelectedTextRange(field->textRangeFromPositionToPosition(position, position));
  type("0");
  EXPECT_EQ(field->text()->utf8(), "(1023) 4");
  EXPECT_FALSE(field->positionFromPositionOffset(position, 100));
  takeCalls();

  press(Key::Return);
  EXPECT_EQ(takeCalls(), "return, ");
  EXPECT_TRUE(field->isEditing());
  field->addTargetActionForControlEvents(editor, "edited", UIControlEventEditingDidEndOnExit);
  press(Key::Return);
  EXPECT_EQ(takeCalls(), "return, edited, may end, ended, ") << "an action for this event must end the editing";
  field->becomeFirstResponder();
  editor->allowsEnding = false;
  EXPECT_FALSE(field->resignFirstResponder());
  EXPECT_TRUE(window->endEditing(true));
  EXPECT_TRUE(takeCalls().ends_with("ended, "));
  type("z");
  EXPECT_EQ(field->text()->utf8(), "(1023) 4") << "a field without the focus must get no text";
}

TEST_F(TextControls, CanBeClearedByAButton) {
  field->setClearButtonMode(UITextFieldViewModeWhileEditing);
  edit("text");
  finger.tap({190, 15});
  EXPECT_EQ(field->text()->utf8(), "");
  EXPECT_EQ(takeCalls(), "may clear, ");
  field->setText("more");
  field->resignFirstResponder();
  finger.tap({190, 15});  // the clear button is only there while the field is edited
  EXPECT_EQ(field->text()->utf8(), "more");
}

TEST_F(TextControls, GetNoFocusIfHiddenOrRefused) {
  field->setHidden(true);
  EXPECT_FALSE(field->becomeFirstResponder());
  field->setHidden(false);
  editor->allowsBeginning = false;
  EXPECT_FALSE(field->becomeFirstResponder());
  editor->allowsBeginning = true;
  EXPECT_TRUE(field->becomeFirstResponder());
  EXPECT_TRUE(view->becomeFirstResponder());
  EXPECT_FALSE(field->isEditing());
  takeCalls();
  view->removeFromSuperview();
  EXPECT_EQ(takeCalls(), "may end, ended, ");

  EXPECT_TRUE(field->becomeFirstResponder());
  editor->removesField = true;  // closes the form from within the delegate's call
  EXPECT_TRUE(field->resignFirstResponder());
  EXPECT_FALSE(field->window());
}

TEST_F(TextControls, SupportEditingKeys) {
  struct {
    const char* text;
    std::vector<KeyInput> keys;
    const char* after;
  } cases[] = {
      {"one two", {{Key::Left}, {Key::Left}, {Key::Text, "x"}}, "one txwo"},
      {"one two", {{Key::Home}, {Key::Delete}, {Key::End}, {Key::Text, "x"}}, "ne twox"},
      {"one two", {{Key::Left, "", true}, {Key::Left, "", true}, {Key::Text, "x"}}, "one tx"},
      {"one two", {{Key::Left, "", false, true}, {Key::Text, "x"}}, "one xtwo"},
      {"one two", {{Key::Left, "", true, true}, {Key::Right}, {Key::Text, "x"}}, "one twox"},
      {"one",
       {{Key::Text, "a", false, true},
        {Key::Text, "x", false, true},
        {Key::Text, "v", false, true},
        {Key::Text, "v", false, true}},
       "oneone"},
      {"e\u0301\U0001F600", {{Key::Backspace}}, "e\u0301"},  // deletes characters as readers see them, not code points
      {"e\u0301\U0001F600", {{Key::Left}, {Key::Backspace}}, "\U0001F600"},
      {"one", {{Key::Tab, "\t"}, {Key::Escape, "\x1b"}, {Key::Text, "\x01"}}, "one"},
  };
  for (auto& c : cases) {
    edit(c.text);
    for (auto& key : c.keys) press(key.key, key.text, key.shift, key.command);
    EXPECT_EQ(field->text()->utf8(), c.after) << c.text;
  }
}

TEST_F(TextControls, CleanPastedText) {
  struct {
    const char *copied, *field, *secret, *view;
  } cases[] = {
      {"ada@example.org\n", "ada@example.org", "ada@example.org", "ada@example.org\n"},
      {"\r\n moon  rise \r\n", "moon  rise", " moon  rise ", "\n moon  rise \n"},
      {"one\rtwo\r\nthree", "one two three", "one two three", "one\ntwo\nthree"},
      {"\ufeff\tada@\u200bexample.org\u00a0", "ada@example.org", "ada@example.org", "\tada@\u200bexample.org\u00a0"},
      {"O\u00f9 est-il\u00a0?", "O\u00f9 est-il ?", "O\u00f9 est-il ?", "O\u00f9 est-il\u00a0?"},
      {"\U0001f469\u200d\U0001f680", "\U0001f469\u200d\U0001f680", "\U0001f469\u200d\U0001f680",
       "\U0001f469\u200d\U0001f680"},
      {"\n", "", "", "\n"}};
  auto paste = [&] { press(Key::Text, "v", false, true); };
  for (auto& c : cases) {
    UIPasteboard::generalPasteboard()->setString(c.copied);
    for (bool isSecret : {false, true}) {
      edit("");
      field->setSecureTextEntry(isSecret);
      paste();
      EXPECT_EQ(field->text()->utf8(), isSecret ? c.secret : c.field);
    }
    field->setSecureTextEntry(false);
    view->setText("");
    view->becomeFirstResponder();
    paste();
    EXPECT_EQ(view->text()->utf8(), c.view);
  }
  UIPasteboard::generalPasteboard()->setString(" two ");
  edit("onethree");
  field->setSelectedTextRange(make<UITextRange>(NSMakeRange(3, 0)));
  paste();
  EXPECT_EQ(field->text()->utf8(), "one two three") << "spaces between words stay";
}

// An input method composes a text, which is displayed before it becomes part of the field's text.
TEST_F(TextControls, ShowComposedText) {
  auto caret = [](auto& control) { return control->caretOnScreen().origin.x; };
  for (auto prepare : {+[](UITextField&) {}, +[](UITextField& field) { field.setTextAlignment(NSTextAlignmentRight); },
                       +[](UITextField& field) { field.setSecureTextEntry(true); }}) {
    prepare(*field);
    edit("one two");
    field->setSelectedTextRange(make<UITextRange>(NSMakeRange(0, 3)));
    field->setComposedText("WWW", {1, 0});
    auto composing = caret(field);
    EXPECT_EQ(field->text()->utf8(), "one two");
    EXPECT_EQ(takeCalls(), "") << "the delegate must not be called yet";
    field->setText("WWW two");
    field->setSelectedTextRange(make<UITextRange>(NSMakeRange(1, 0)));
    EXPECT_EQ(composing, caret(field));
  }
  field->setSecureTextEntry(false);
  field->setTextAlignment(NSTextAlignmentLeft);
  field->setAttributedText(
      make<NSAttributedString>("rich", dictionaryOf({{NSFontAttributeName, UIFont::boldSystemFontOfSize(20)}})));
  field->setComposedText("er", {2, 0});
  auto composing = caret(field);
  field->commitComposedText();
  EXPECT_EQ(composing, caret(field)) << "composed text must have the attributes of the text around it";
  edit("a text that is much longer than the field is wide");
  field->setComposedText("WWWWWW", {6, 0});
  EXPECT_LE(caret(field), 200) << "the field must scroll to the caret";
  EXPECT_GT(caret(field), 150);

  view->becomeFirstResponder();
  view->setText("one\ntwo\nthree");
  view->setComposedText("\n\n", {2, 0});
  EXPECT_GT(view->contentSize().height, 5 * view->font()->lineHeight());
  EXPECT_LT(CGRectGetMaxY(view->caretOnScreen()), CGRectGetMaxY(view->frame())) << "the view must scroll to the caret";
}

TEST_F(TextControls, CommitComposedTextWhereItWas) {
  auto compose = [&] {
    edit("ab");
    field->setSelectedTextRange(make<UITextRange>(NSMakeRange(1, 0)));
    field->setComposedText("xyz", {3, 0});
  };
  struct {
    std::function<void()> change;
    const char *text, *calls;
  } cases[] = {{[&] { press(Key::Text, "\u00ea"); }, "a\u00eab", "ab 1+0 '\u00ea', "},
               {[&] { field->setComposedText("", {}); }, "ab", ""},
               {[&] { field->setText("new"); }, "new", ""},
               {[&] { press(Key::Left), type("-"); }, "axy-zb", "ab 1+0 'xyz', axyzb 3+0 '-', "},
               {[&] { press(Key::Text, "a", false, true), type("-"); }, "-", "ab 1+0 'xyz', axyzb 0+5 '-', "},
               {[&] {
                  finger.tap({190, 15}), type("-");
                },
                "axyzb-", "ab 1+0 'xyz', axyzb 5+0 '-', "},
               {[&] { field->resignFirstResponder(); }, "axyzb", "ab 1+0 'xyz', may end, ended, "},
               {[&] { view->becomeFirstResponder(); }, "axyzb", "may begin, ab 1+0 'xyz', may end, ended, began, "},
               {[&] { field->removeFromSuperview(); }, "axyzb", "ab 1+0 'xyz', may end, ended, "}};
  for (auto& c : cases) {
    compose();
    c.change();
    EXPECT_EQ(field->text()->utf8(), c.text);
    EXPECT_EQ(takeCalls(), c.calls);
    EXPECT_FALSE(field->isComposing());
    window->addSubview(field);
  }
  compose();
  editor->allowsChanges = false;
  field->commitComposedText();
  EXPECT_EQ(field->text()->utf8(), "ab");
  EXPECT_FALSE(field->isComposing()) << "text that isn't allowed must be removed";
}

TEST_F(TextControls, PassTheFocusOnWithTheTabKey) {
  auto add = [&](CGFloat y) {
    auto other = make<UITextField>(CGRectMake(0, y, 200, 30));
    window->addSubview(other);
    return other;
  };
  auto last = add(200), second = add(100), disabled = add(150);
  disabled->setEnabled(false);
  edit("one");
  for (auto& next : {second, last, field}) {
    press(Key::Tab, "\t");
    EXPECT_TRUE(next->isFirstResponder());
  }
  press(Key::Tab, "\t", true);
  EXPECT_TRUE(last->isFirstResponder());
}

TEST_F(TextControls, HidePasswords) {
  edit("hidden");
  field->setSecureTextEntry(true);
  for (auto letter : {"a", "c", "x"}) press(Key::Text, letter, false, true);
  EXPECT_EQ(field->text()->utf8(), "hidden");
  EXPECT_TRUE(unboxed<bool>(field->valueForKey("secureTextEntry")));
  auto widthOf = [&](const char* text) {
    field->setAttributedText(make<NSAttributedString>(text));
    return field->caretRectForPosition(make<UITextPosition>(3)).origin.x;
  };
  EXPECT_EQ(widthOf("iii"), widthOf("WWW"));
}

// Users can't correct a text that they only see as dots, for example after a wrong password, so typing replaces it.
TEST_F(TextControls, ReplaceAPasswordThatIsEditedAgain) {
  UIPasteboard::generalPasteboard()->setString("pasted");
  auto tap = [&] { finger.tap({190, 15}); };
  auto compose = [&](const char* text) { field->setComposedText(text, {1, 0}); };
  struct {
    const char* name;
    std::function<void()> change;
    const char* text;
  } cases[] = {{"typed", [&] { type("new"); }, "new"},
               {"deleted", [&] { press(Key::Backspace), type("new"); }, "new"},
               {"pasted", [&] { press(Key::Text, "v", false, true); }, "pasted"},
               {"composed", [&] { compose("^"), press(Key::Text, "\u00ea"); }, "\u00ea"},
               {"given up while composing", [&] { compose("^"), compose(""); }, "wrong"},
               {"tapped again", [&] { tap(), type("new"); }, "new"},
               {"tapped while typing", [&] { type("ne"), tap(), type("w"); }, "new"},
               {"mended with the arrows", [&] { press(Key::Right), press(Key::Backspace); }, "wron"},
               {"left as it is", [&] { press(Key::Tab, "\t"); }, "wrong"}};
  field->setSecureTextEntry(true);
  for (bool taps : {false, true})
    for (auto& c : cases) {
      field->resignFirstResponder();
      field->setText("wrong");
      clock.step(1);
      taps ? tap() : void(field->becomeFirstResponder());
      c.change();
      EXPECT_EQ(field->text()->utf8(), c.text) << c.name;
    }
}

TEST_F(TextControls, PutTheCaretWhereTheFingerPoints) {
  edit("one two three");
  auto caretAt = [&](uint64_t index) { return field->caretRectForPosition(make<UITextPosition>(index)); };
  finger.tap({caretAt(5).origin.x, 15});
  EXPECT_EQ(field->selectedTextRange()->range(), NSMakeRange(5, 0));
  finger.tap({caretAt(5).origin.x, 15});
  EXPECT_EQ(field->textInRange(field->selectedTextRange())->utf8(), "two");

  // A text that is too long for its field is scrolled to the caret.
  edit("a text that is much longer than the field is wide");
  EXPECT_LE(CGRectGetMaxX(caretAt(49)), 201);
  EXPECT_GT(caretAt(49).origin.x, 150);
  press(Key::Home);
  EXPECT_EQ(caretAt(0).origin.x, 0);
  press(Key::End);
  field->resignFirstResponder();
  clock.step(1);
  finger.tap({caretAt(5).origin.x, 15});
  EXPECT_EQ(field->selectedTextRange()->range(), NSMakeRange(5, 0))
      << "the tap must refer to the text as it was displayed";
}

TEST_F(TextControls, PutTheCaretWhereASweepAfterATapEnds) {
  window->addSubview(view);
  for (auto control : {static_cast<TextControl*>(field.get()), static_cast<TextControl*>(view.get())}) {
    control->insertText("one two three");
    CGFloat y = control == field.get() ? 15 : 65;
    finger.tap({60, y});
    finger.drag({60, y}, {2, y});
    EXPECT_EQ(control->selectedTextRange()->range(), NSMakeRange(0, 0)) << "this isn't a double tap";
    clock.step(1);
  }
}

TEST_F(TextControls, BeginEditingUnlessTheFingerScrollsOrLeaves) {
  auto form = make<UIScrollView>(CGRectMake(0, 0, 320, 480));
  form->setContentSize({320, 2000});
  form->addGestureRecognizer(make<UILongPressGestureRecognizer>());
  window->addSubview(form);
  form->addSubview(field);
  form->addSubview(view);
  struct Case {
    const char* touch;
    CGPoint movement;
    double secondsBefore, secondsAfter;
    bool begins;
  };
  for (auto& c : {Case{"a tap", {0, 0}, 0.1, 0, true},
                  {"a rolling thumb", {14, -10}, 0.1, 0, true},
                  {"a slow sweep of the mouse", {-60, 0}, 0.1, 1, true},
                  {"a thumb that rolls over the edge", {17, -16}, 0.1, 0, true},
                  {"a swipe that leaves the text", {150, 0}, 0.1, 0, false},
                  {"the start of scrolling", {5, -12}, 0.1, 0, false},
                  {"a long press", {14, 0}, 0.6, 0, false}})
    for (CGPoint start : {CGPoint{100, 15}, {100, 80}}) {
      SCOPED_TRACE(std::string(c.touch) + " at " + std::to_string(int(start.y)));
      finger.down(start);
      clock.step(c.secondsBefore);
      finger.move({start.x + c.movement.x, start.y + c.movement.y});
      finger.up(c.secondsAfter);
      EXPECT_EQ(bool(window->firstResponder()), c.begins);
      window->endEditing(true);
      form->setContentOffset({});
      clock.step(1);
    }

  Finger other(clock, 1);
  finger.down({100, 80});
  other.tap({150, 80});
  finger.up();
  EXPECT_FALSE(view->isFirstResponder()) << "two fingers don't tap a text";
  finger.down({100, 80});
  other.drag({200, 400}, {200, 300});
  finger.up();
  EXPECT_FALSE(view->isFirstResponder()) << "a thumb rested while another finger scrolled";
}

TEST_F(TextControls, GetNoFocusFromAFingerThatStopsTheScrolling) {
  auto form = make<UIScrollView>(CGRectMake(0, 0, 320, 480));
  form->setContentSize({320, 10000});
  window->addSubview(form);
  field->setFrame(CGRectMake(0, 0, 160, 10000));
  view->setFrame(CGRectMake(160, 0, 160, 10000));
  form->addSubview(field);
  form->addSubview(view);
  for (CGFloat x : {100, 200}) {
    finger.drag({x, 400}, {x, 200}, 0.1);
    clock.step(0.1);
    ASSERT_TRUE(form->isTooFastToTouch());
    finger.tap({x, 300});
    EXPECT_FALSE(window->firstResponder()) << "at " << x;
    clock.step(1);
    finger.tap({x, 300});
    EXPECT_TRUE(window->firstResponder()) << "at " << x;
    window->endEditing(true);
  }
}

TEST_F(TextControls, ScrollToTheCaretInATextView) {
  auto line = view->font()->lineHeight();
  view->setText("one");
  EXPECT_NEAR(view->contentSize().height, line + 16, 1.5);
  view->setText("one\ntwo\nthree\nfour\nfive");
  EXPECT_NEAR(view->contentSize().height, 5 * line + 16, 1.5);
  EXPECT_EQ(view->sizeThatFits({200, 0}).height, view->contentSize().height);
  EXPECT_EQ(view->contentOffset().y, 0);
  auto heightOf = [&](const char* text) {
    view->setText(text);
    return view->contentSize().height;
  };
  auto withEmptyLine = heightOf("one\ntwo\nthree\nfour\n");
  EXPECT_EQ(withEmptyLine, heightOf("one\ntwo\nthree\nfour\nfive"));

  finger.tap({100, 60});
  EXPECT_EQ(takeCalls(), "may begin, began, ");
  for (auto key : {Key::Home, Key::Down, Key::Down, Key::Down, Key::Up}) press(key);
  type("X");
  EXPECT_EQ(view->text()->utf8(), "one\ntwo\nXthree\nfour\nfive");
  EXPECT_EQ(takeCalls(), "8+0 'X', changed, ");
  press(Key::Return);
  EXPECT_EQ(view->text()->utf8(), "one\ntwo\nX\nthree\nfour\nfive");
  for (int i = 0; i < 5; ++i) press(Key::Down);
  EXPECT_GT(view->contentOffset().y, 0) << "the caret must stay visible";

  finger.drag({100, 60}, {100, 105});
  EXPECT_LT(view->contentOffset().y, 40) << "a drag scrolls";

  view->setText("one\ntwo");
  view->setFrame(CGRectMake(0, 50, 200, view->contentSize().height));
  press(Key::End);
  editor->growsWithText = true;
  editor->largestOffset = 0;
  press(Key::Return);
  EXPECT_EQ(editor->largestOffset, 0) << "a view that grows with its text must not scroll";
}

TEST_F(TextControls, KeepTheirAttributes) {
  auto bold = dictionaryOf({{NSFontAttributeName, UIFont::boldSystemFontOfSize(20)}});
  auto label = make<UILabel>();
  label->setText("plain");
  auto height = label->sizeThatFits({}).height;
  label->setAttributedText(make<NSAttributedString>("rich", bold));
  EXPECT_EQ(label->text()->utf8(), "rich");
  EXPECT_GT(label->sizeThatFits({}).height, height);
  label->setText("plain");
  EXPECT_EQ(label->sizeThatFits({}).height, height);

  edit("");
  field->setAttributedText(make<NSAttributedString>("rich", bold));
  type("er");
  EXPECT_TRUE(field->attributedText()->isEqual(make<NSAttributedString>("richer", bold)));
}

TEST_F(TextControls, ReturnTheSizeThatTheirTextNeeds) {
  auto label = make<UILabel>();
  label->setText("several words that need some room");
  auto line = label->sizeThatFits({});
  EXPECT_EQ(label->sizeThatFits({100, 0}), line) << "one line is never wrapped";
  label->setNumberOfLines(0);
  auto wrapped = label->sizeThatFits({100, 0});
  EXPECT_LE(wrapped.width, 100);
  EXPECT_GT(wrapped.height, 2 * line.height);
  label->setNumberOfLines(2);
  EXPECT_NEAR(label->sizeThatFits({100, 0}).height, 2 * line.height, 1);
  EXPECT_EQ(label->sizeThatFits({60.3, 0}).width, 60.3) << "another width could break the text in another way";
  label->setText(nullptr);
  EXPECT_EQ(label->sizeThatFits({100, 100}), CGSizeMake(0, 0));
}

TEST_F(TextControls, AreWhiteInARoundBorderUnlessTheyHaveABackground) {
  auto field = make<UITextField>(CGRectMake(0, 0, 60, 30));
  field->setBorderStyle(UITextBorderStyleRoundedRect);
  auto middle = [&] {
    Canvas canvas(field->bounds().size);
    field->layer()->renderInContext(canvas);
    return pixel(canvas.image()->CGImage(), 30, 15);
  };
  EXPECT_EQ(middle(), "ffffffff");
  field->setBackgroundColor(UIColor::blackColor());
  field->layer()->setNeedsDisplay();
  EXPECT_EQ(middle(), "000000ff");
}

std::string drawn(const Ref<UIView>& view) {
  Canvas canvas(view->bounds().size);
  view->layer()->renderInContext(canvas);
  return canvas.pixels();
}

TEST_F(TextControls, ShowThePlaceholderOnlyWhileEmpty) {
  auto other = make<UITextField>(field->frame());
  other->setPlaceholder("Search");
  EXPECT_FALSE(drawn(other) == drawn(field));
  for (auto& each : {field, other}) each->setText("Alba");
  EXPECT_TRUE(drawn(other) == drawn(field));
}

TEST(Labels, LayOutTheirTextAgainWhenTheyGrow) {
  auto label = make<UILabel>(CGRectMake(0, 0, 60, 20)), wide = make<UILabel>(CGRectMake(0, 0, 200, 20));
  for (auto& each : {label, wide}) each->setText("Concrete Summer");
  drawn(label);
  label->setFrame(wide->frame());
  EXPECT_TRUE(drawn(label) == drawn(wide));
}

TEST(Labels, ShrinkTheirTextUntilAllOfItFits) {
  for (double width = 100; width < 190; width += 15) {
    auto label = make<UILabel>(CGRectMake(0, 0, width, 30));
    label->setText("All that is said in it, to the last L");
    label->setTextAlignment(NSTextAlignmentRight);
    label->setAdjustsFontSizeToFitWidth(true);
    label->setBaselineAdjustment(UIBaselineAdjustmentAlignCenters);
    Canvas canvas(label->bounds().size);
    label->layer()->renderInContext(canvas);
    auto image = canvas.image()->CGImage();
    bool reachesUp = false;  // an ellipsis wouldn't reach that high
    for (int x = 1; x <= 6; ++x) reachesUp |= pixel(image, size_t(width) - size_t(x), 14) != "00000000";
    EXPECT_TRUE(reachesUp) << width;
  }
}

}  // namespace
