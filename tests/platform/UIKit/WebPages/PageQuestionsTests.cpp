#include "platform/UIKit/Device/SystemWords.h"
#include "platform/UIKit/Dialogs/UIAlertView.h"
#include "platform/UIKit/Text/Keyboard.h"
#include "tests/platform/UIKit/WebPages/WebViewTests.h"

namespace {

class WebQuestionTests : public WebViewTests {
 protected:
  WebQuestionTests() {
    routes["/film"] = page(R"(<meta name=viewport content="width=device-width"><title>Film</title><input>)");
    routes["/next"] = page("<title>Next</title>");
    loading("/film");
  }
  ~WebQuestionTests() { setLanguageOfSystemWords({}); }
  // Runs a script that opens a dialog. The page's title is set to the result.
  void ask(const std::string& script) { run("setTimeout(() => document.title = " + script + ")"); }
  bool isAsked() const {  // a dialog is shown in a window of its own
    return UIApplication::sharedApplication()->windows()->lastObject() != Object(window);
  }
  bool isAskedSoon() {
    bool comes = clock.await([&] { return isAsked(); });
    clock.step(1);
    return comes;
  }
  bool isFreeSoon() {  // the alert closes once the browser has reported that it can
    for (int moments = 0; moments < 50 && isAsked(); ++moments) {
      int turns = 0;
      clock.await([&] { return !isAsked() || ++turns > 20; });
      clock.step(0.2);
    }
    return !isAsked();
  }
  void answer(const std::string& button) {
    EXPECT_TRUE(isAskedSoon()) << button;
    tapButton(button);
    clock.step(1);
  }
};

TEST_F(WebQuestionTests, TheViewerAnswersThem) {
  struct {
    const char *question, *button, *answer;
  } cases[] = {{"confirm('Buy?')", "OK", "true"},
               {"confirm('Buy?')", "Cancel", "false"},
               {"alert('This card has expired') + '.'", "OK", "undefined."},
               {"prompt('Name?') + '.'", nullptr, "null."}};
  for (auto& [question, button, its] : cases) {
    ask(question);
    if (button) answer(button);
    EXPECT_TRUE(becomes("document.title", its)) << question;
    EXPECT_FALSE(isAsked());
  }
  ask("[confirm(1), confirm(2)]");
  answer("OK");
  answer("Cancel");
  EXPECT_TRUE(becomes("document.title", "true,false"));
  setLanguageOfSystemWords("fr");
  ask("confirm('Acheter ?')");
  answer("Annuler");
  EXPECT_TRUE(becomes("document.title", "false"));
}

TEST_F(WebQuestionTests, KeysAnswerThemAlone) {
  routes["/film"] = page("<title>Film</title><button autofocus onclick='document.title += confirm()'>Buy</button>");
  loading("/film");
  view->becomeFirstResponder();
  EXPECT_TRUE(becomes("document.activeElement.localName", "button"));
  press(KeyInput::Key::Return);
  EXPECT_TRUE(isAskedSoon());
  DesktopInput::key({KeyInput::Key::Return, "", false, false, true});
  clock.step(1);
  EXPECT_TRUE(isAsked()) << "it is still held down";
  press(KeyInput::Key::Tab);
  press(KeyInput::Key::Return);
  clock.step(1);
  EXPECT_TRUE(becomes("document.title", "Filmtrue"));
  press(KeyInput::Key::Text, " ");
  EXPECT_TRUE(isAskedSoon()) << "the page has its focus where it was";
  press(KeyInput::Key::Escape);
  clock.step(1);
  EXPECT_TRUE(becomes("document.title", "Filmtruefalse"));
}

TEST_F(WebQuestionTests, SayWhoAsks) {
  auto framed = [&](const std::string& frame) {
    run("document.body.innerHTML = `<iframe " + frame + "></iframe>`");
    EXPECT_TRUE(isAskedSoon()) << frame;
  };
  routes["/frame"] = page("<script>alert('Your bank')</script>");
  framed("src='http://localhost:" + std::to_string(server.port()) + "/frame'");
  EXPECT_TRUE(finger.canReach("localhost"));
  answer("OK");
  framed("src='data:text/html,<script>alert(1)</script>'");
  EXPECT_TRUE(finger.canReach("Web Page")) << "it may come from anywhere";
  answer("OK");
  ask("alert('" + std::string(100000, 'x') + "')");
  EXPECT_TRUE(isAskedSoon());
  EXPECT_TRUE(finger.canReach("127.0.0.1"));
  answer("OK");
}

TEST_F(WebQuestionTests, NobodyWaitsForThem) {
  run("document.querySelector('input').focus()");
  auto isTypedIn = [] { return bool(Keyboard::current().focusedText()); };
  view->becomeFirstResponder();
  EXPECT_TRUE(clock.await(isTypedIn));
  EXPECT_EQ(run("document.title = confirm('Buy?')"), "") << "the viewer has yet to answer";
  EXPECT_TRUE(isAskedSoon());
  EXPECT_EQ(run("document.title"), "");
  EXPECT_FALSE(isTypedIn());
  type("x");
  answer("OK");
  EXPECT_TRUE(becomes("document.querySelector('input').value + '.'", "."));
  EXPECT_TRUE(isTypedIn());

  view->removeFromSuperview();
  ask("[alert(1), confirm(2)]");
  EXPECT_TRUE(becomes("document.title", ",false")) << "nobody sees the page";
  EXPECT_FALSE(isAsked());
}

TEST_F(WebQuestionTests, GoWithTheirPage) {
  auto asking = [&] {
    ask("confirm('Buy?')");
    EXPECT_TRUE(isAskedSoon());
  };
  asking();
  loading("/next");
  EXPECT_TRUE(isFreeSoon());
  EXPECT_EQ(run("document.title"), "Next");

  run("setTimeout(() => { location = '/film'; alert('Goodbye') })");
  until("finishes");  // the page would wait for the result for ever
  EXPECT_EQ(run("document.title"), "Film");
  for (int i = 0; i < 3; ++i) {  // a dialog that opens just as the next page loads may close the window
    run("setTimeout(() => { location = '/next'; setInterval(() => alert('Saved'), 1) })");
    EXPECT_TRUE(clock.await([&] { return watcher->has("starts") && !view->loading(); }));
    watcher->told.clear();
    loading("/film");
    EXPECT_EQ(run("document.title"), "Film");
  }

  asking();
  view->removeFromSuperview();
  EXPECT_TRUE(becomes("document.title", "false"));
  EXPECT_TRUE(isFreeSoon());
  window->addSubview(view);
  asking();
  Browser::running()->send("Browser.crash", dictionaryOf({}));
  EXPECT_TRUE(isFreeSoon());
  loading("/film");
  asking();
  view->removeFromSuperview();
  view = nullptr;
  EXPECT_TRUE(isFreeSoon());
}

TEST_F(WebQuestionTests, ThoseWithoutEndCanBeRefused) {
  run("setTimeout(() => { for (;;) alert('Again') })");
  for (int i = 0; i < 3; ++i) {
    EXPECT_TRUE(isAskedSoon());
    EXPECT_FALSE(finger.canReach("Don't Show Again"));
    answer("OK");
  }
  answer("Don't Show Again");
  EXPECT_FALSE(isAsked());
  loading("/next");
  ask("confirm('Buy?')");
  answer("OK");
  EXPECT_TRUE(becomes("document.title", "true")) << "another page may ask anew";
}

}  // namespace
