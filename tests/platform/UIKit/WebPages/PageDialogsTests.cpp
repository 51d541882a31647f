#include "platform/UIKit/Device/SystemWords.h"
#include "platform/UIKit/Dialogs/UIAlertView.h"
#include "platform/UIKit/Text/Keyboard.h"
#include "tests/platform/UIKit/WebPages/WebViewTests.h"

namespace {

class PageDialogsTests : public WebViewTests {
 protected:
  PageDialogsTests() {
    routes["/film"] = page(R"(<meta name=viewport content="width=device-width"><title>Film</title><input>)");
    routes["/next"] = page("<title>Next</title>");
    loadPage("/film");
  }
  ~PageDialogsTests() { setLanguageOfSystemWords({}); }
  // Runs a script that may open a dialog, without waiting for it. The page's title is set to the result.
  void runLater(const std::string& script) { run("setTimeout(() => document.title = " + script + ")"); }
  bool hasDialog() const {  // a dialog is shown in a window of its own
    return UIApplication::sharedApplication()->windows()->lastObject() != Object(window);
  }
  bool waitForDialog() {
    bool hasOpened = clock.await([&] { return hasDialog(); });
    clock.step(1);
    return hasOpened;
  }
  bool waitForEnd() {  // the alert closes once the browser has reported the end of the dialog
    for (int moments = 0; moments < 50 && hasDialog(); ++moments) {
      int turns = 0;
      clock.await([&] { return !hasDialog() || ++turns > 20; });
      clock.step(0.2);
    }
    return !hasDialog();
  }
  void answer(const std::string& button) {
    EXPECT_TRUE(waitForDialog()) << button;
    tapButton(button);
    clock.step(1);
  }
};

TEST_F(PageDialogsTests, AreAnsweredByTheViewer) {
  struct {
    const char *question, *button, *result;
  } cases[] = {{"confirm('Buy?')", "OK", "true"},
               {"confirm('Buy?')", "Cancel", "false"},
               {"alert('This card has expired') + '.'", "OK", "undefined."},
               {"prompt('Name?') + '.'", nullptr, "null."}};
  for (auto& [question, button, result] : cases) {
    runLater(question);
    if (button) answer(button);
    EXPECT_TRUE(becomes("document.title", result)) << question;
    EXPECT_FALSE(hasDialog());
  }
  runLater("[confirm(1), confirm(2)]");
  answer("OK");
  answer("Cancel");
  EXPECT_TRUE(becomes("document.title", "true,false"));
  setLanguageOfSystemWords("fr");
  runLater("confirm('Acheter ?')");
  answer("Annuler");
  EXPECT_TRUE(becomes("document.title", "false"));
}

TEST_F(PageDialogsTests, GetAllKeysWhileOpen) {
  routes["/film"] = page("<title>Film</title><button autofocus onclick='document.title += confirm()'>Buy</button>");
  loadPage("/film");
  view->becomeFirstResponder();
  EXPECT_TRUE(becomes("document.activeElement.localName", "button"));
  press(KeyInput::Key::Return);
  EXPECT_TRUE(waitForDialog());
  DesktopInput::key({KeyInput::Key::Return, "", false, false, true});
  clock.step(1);
  EXPECT_TRUE(hasDialog()) << "the key is still held down";
  press(KeyInput::Key::Tab);
  press(KeyInput::Key::Return);
  clock.step(1);
  EXPECT_TRUE(becomes("document.title", "Filmtrue"));
  press(KeyInput::Key::Text, " ");
  EXPECT_TRUE(waitForDialog()) << "the button still has the focus";
  press(KeyInput::Key::Escape);
  clock.step(1);
  EXPECT_TRUE(becomes("document.title", "Filmtruefalse"));
}

TEST_F(PageDialogsTests, ShowTheSiteThatAsks) {
  auto framed = [&](const std::string& frame) {
    run("document.body.innerHTML = `<iframe " + frame + "></iframe>`");
    EXPECT_TRUE(waitForDialog()) << frame;
  };
  routes["/frame"] = page("<script>alert('Your bank')</script>");
  framed("src='http://localhost:" + std::to_string(server.port()) + "/frame'");
  EXPECT_TRUE(finger.canReach("localhost"));
  answer("OK");
  framed("src='data:text/html,<script>alert(1)</script>'");
  EXPECT_TRUE(finger.canReach("Web Page")) << "such a frame belongs to no site";
  answer("OK");
  runLater("alert('" + std::string(100000, 'x') + "')");
  EXPECT_TRUE(waitForDialog());
  EXPECT_TRUE(finger.canReach("127.0.0.1"));
  answer("OK");
}

TEST_F(PageDialogsTests, DontBlockTheApplication) {
  run("document.querySelector('input').focus()");
  auto isTypedIn = [] { return bool(Keyboard::current().focusedText()); };
  view->becomeFirstResponder();
  EXPECT_TRUE(clock.await(isTypedIn));
  EXPECT_EQ(run("document.title = confirm('Buy?')"), "") << "the script doesn't wait for the viewer";
  EXPECT_TRUE(waitForDialog());
  EXPECT_EQ(run("document.title"), "");
  EXPECT_FALSE(isTypedIn());
  type("x");
  answer("OK");
  EXPECT_TRUE(becomes("document.querySelector('input').value + '.'", "."));
  EXPECT_TRUE(isTypedIn());

  view->removeFromSuperview();
  runLater("[alert(1), confirm(2)]");
  EXPECT_TRUE(becomes("document.title", ",false")) << "the page isn't visible";
  EXPECT_FALSE(hasDialog());
}

TEST_F(PageDialogsTests, CloseWithTheirPage) {
  auto openDialog = [&] {
    runLater("confirm('Buy?')");
    EXPECT_TRUE(waitForDialog());
  };
  openDialog();
  loadPage("/next");
  EXPECT_TRUE(waitForEnd());
  EXPECT_EQ(run("document.title"), "Next");

  run("setTimeout(() => { location = '/film'; alert('Goodbye') })");
  waitFor("finishes");  // otherwise the page would wait for the result forever
  EXPECT_EQ(run("document.title"), "Film");
  for (int i = 0; i < 3; ++i) {  // a dialog that opens just as the next page loads may close the window
    run("setTimeout(() => { location = '/next'; setInterval(() => alert('Saved'), 1) })");
    EXPECT_TRUE(clock.await([&] { return watcher->has("starts") && !view->loading(); }));
    watcher->told.clear();
    loadPage("/film");
    EXPECT_EQ(run("document.title"), "Film");
  }

  openDialog();
  view->removeFromSuperview();
  EXPECT_TRUE(becomes("document.title", "false"));
  EXPECT_TRUE(waitForEnd());
  window->addSubview(view);
  openDialog();
  Browser::running()->send("Browser.crash", dictionaryOf({}));
  EXPECT_TRUE(waitForEnd());
  loadPage("/film");
  openDialog();
  view->removeFromSuperview();
  view = nullptr;
  EXPECT_TRUE(waitForEnd());
}

TEST_F(PageDialogsTests, CanBeBlockedAfterThree) {
  routes["/reloading"] = page("<script>alert('Again'); location.reload()</script>");
  for (auto script : {"for (;;) alert('Again')", "location = '/reloading'"}) {
    SCOPED_TRACE(script);
    loadPage("/film");
    run("setTimeout(() => { " + std::string(script) + " })");
    for (int i = 0; i < 3; ++i) {
      EXPECT_TRUE(waitForDialog());
      EXPECT_FALSE(finger.canReach("Don't Show Again"));
      answer("OK");
    }
    answer("Don't Show Again");
    EXPECT_FALSE(hasDialog());
    loadPage("/next");
    runLater("confirm('Buy?')");
    answer("OK");
    EXPECT_TRUE(becomes("document.title", "true")) << "another page may ask again";
  }
  runLater("[1, 2, 3, 4].map(alert)");
  for (auto button : {"OK", "OK", "OK", "Don't Show Again"}) answer(button);
  clock.step(5);
  run("location = '/film'");
  waitFor("finishes");
  runLater("confirm('Buy?')");
  answer("OK");
  EXPECT_TRUE(becomes("document.title", "true")) << "the page's server may have been slow";
}

}  // namespace
