#include "platform/UIKit/Device/UIPasteboard.h"
#include "platform/UIKit/Scrolling/UIScrollView.h"
#include "platform/UIKit/Text/Keyboard.h"
#include "tests/platform/UIKit/WebPages/WebViewTests.h"

namespace {

class PageInputTests : public WebScreenTests {
 protected:
  void paste(const std::string& text) {
    UIPasteboard::generalPasteboard()->setString(text);
    press(KeyInput::Key::Text, "v", false, true);
  }
  // Waits until the script returns true. After each move of two fingers, the application waits until the browser has
  // drawn the page, so this also steps the clock.
  bool becomesTrue(const std::string& script) {
    for (int moments = 0; moments < 100 && run(script) != "true"; ++moments) {
      int passes = 0;
      clock.await([&] { return ++passes > 10; });
      clock.step(0.1);
    }
    return run(script) == "true";
  }
  // Returns the page's scroll position once it doesn't change any more.
  double waitForRest() {
    std::string last;
    EXPECT_TRUE(clock.await([&] {
      run("frames = 0; (function next() { ++frames < 10 && requestAnimationFrame(next) })()");
      becomes("frames", "10");
      return std::exchange(last, run("scrollY")) == last && last != "0";
    }));
    return std::stod(last);
  }
  bool waitForCopy(const std::string& text) {
    return clock.await([&] { return equal(UIPasteboard::generalPasteboard()->string(), text); });
  }
};

TEST_F(PageInputTests, SendsTouchesTheWheelAndKeys) {
  routes["/page"] = page(R"(<meta name=viewport content="width=device-width"><body style="margin:0;height:3000px">
      <form onsubmit="document.title = a.value + '|' + b.value; return false" style="margin:0">
      <input id=a style="display:block;width:300px;height:40px;margin:0;border:0;padding:0">
      <input id=b style="display:block;width:300px;height:40px;margin:0;border:0;padding:0"><button></button></form>
      <script>fingers = 0; ontouchstart = e => fingers = Math.max(fingers, e.touches.length)</script>)");
  loadPage("/page");
  finger.tap({100, 20});
  EXPECT_TRUE(becomes("document.activeElement.id", "a"));
  EXPECT_TRUE(view->isFirstResponder());
  type("axy");
  press(KeyInput::Key::Backspace);
  press(KeyInput::Key::Left);
  press(KeyInput::Key::Text, "é");
  press(KeyInput::Key::Text, "a", false, true);
  press(KeyInput::Key::Text, "c", false, true);
  EXPECT_TRUE(waitForCopy("aéx"));
  press(KeyInput::Key::End);
  press(KeyInput::Key::Tab);
  press(KeyInput::Key::Text, "v", false, true);
  type(" z");
  press(KeyInput::Key::Return);
  EXPECT_TRUE(becomes("document.title", "aéx|aéx z"));
  view->resignFirstResponder();
  EXPECT_TRUE(becomes("document.activeElement.id", ""));

  finger.drag({100, 400}, {100, 200});
  EXPECT_GT(waitForRest(), 100);
  run("scrollTo(0, 0)");
  DesktopInput::wheel({{100, 300}, {0, -200}});
  EXPECT_TRUE(becomes("scrollY > 100", "true"));
  Finger second(clock, 1);
  finger.down({100, 300});
  second.down({200, 300});
  finger.up();
  second.up();
  EXPECT_TRUE(becomes("fingers", "2"));

  DesktopInput::wheel({{100, 300}, {0, 60}, true});
  clock.step(1);  // the fingers are lifted before the page has processed their moves
  EXPECT_TRUE(becomes("visualViewport.scale > 1.15", "true")) << "one notch is enough";
}

// Two fingers enlarge a page in proportion to their distance. Touches afterwards must reach what is visible below the
// finger.
TEST_F(PageInputTests, TouchesTheRightPositionAtAnyZoom) {
  auto recorder = R"(<body style="margin:0;height:3000px"><script>
      touched = wheeled = null; left = false
      ontouchstart = e => touched = e.touches[0]; ontouchend = e => left = !e.touches.length; onwheel = e => wheeled = e
      lies = (e, x, y) => e && Math.hypot(visualViewport.offsetLeft + x / visualViewport.scale - e.clientX,
                                          visualViewport.offsetTop + y / visualViewport.scale - e.clientY) < 2
      </script>)";
  auto waitForFrames = [&] {  // the browser reports a page's new zoom with its next frames
    run("frames = 0; (function next() { ++frames < 5 && requestAnimationFrame(next) })()");
    EXPECT_TRUE(becomes("frames", "5"));
  };
  auto checkTouchAt = [&](CGPoint position) {
    auto arguments = format(", %g, %g)", position.x, position.y)->utf8();
    waitForFrames();
    run("touched = wheeled = null");
    finger.tap(position);
    EXPECT_TRUE(becomes("lies(touched" + arguments, "true"));
    DesktopInput::wheel({position, {0, -1}});
    EXPECT_TRUE(becomes("lies(wheeled" + arguments, "true"));
  };
  routes["/small"] = page(std::string("<meta name=viewport content='width=device-width'>") + recorder);
  routes["/wide"] = page(recorder);
  view->setScalesPageToFit(true);
  loadPage("/wide");
  EXPECT_TRUE(becomes("visualViewport.scale < 0.5", "true"));
  checkTouchAt({200, 300});

  loadPage("/small");
  auto point = [&](PointerInput::Phase phase, CGFloat apart) {
    Turn turn;
    DesktopInput::pointers({{phase, {160 - apart / 2, 240}, CACurrentMediaTime(), 0},
                            {phase, {160 + apart / 2, 240}, CACurrentMediaTime(), 1}});
  };
  constexpr CGFloat from = 100, to = 260, slack = 30;  // the distance after which the browser recognizes a pinch
  point(PointerInput::Phase::Down, from);
  for (CGFloat apart = from; apart <= to; apart += 10) {
    point(PointerInput::Phase::Move, apart);
    clock.step(0.02);
    waitForFrames();
  }
  point(PointerInput::Phase::Up, to);
  EXPECT_TRUE(becomesTrue("left"));
  auto zoom = std::stod(run("visualViewport.scale"));
  EXPECT_GT(zoom, 1.2);
  EXPECT_LE(zoom, to / (from + slack) + 0.01);
  checkTouchAt({200, 300});
  finger.drag({200, 300}, {100, 200});
  checkTouchAt({200, 300});
}

TEST_F(PageInputTests, ReportsTheFocusedField) {
  routes["/frame"] = page(
      "<body style='margin:0'><input id=inner inputmode=numeric "
      "style='display:block;width:100px;height:30px;box-sizing:border-box'>");
  routes["/page"] = page(R"(<meta name=viewport content="width=device-width"><body style="margin:0">
      <input id=mail type=email style="position:absolute;top:40px;left:10px;width:200px;height:30px">
      <input id=secret type=password><input id=fixed readonly><input id=box type=checkbox><p id=note contenteditable>
      <iframe id=frame src=/frame style="position:absolute;top:200px;left:20px;border:0"></iframe>)");
  loadPage("/page");
  auto& keyboard = Keyboard::current();
  run("mail.focus()");
  EXPECT_TRUE(becomes("document.activeElement.id", "mail"));
  EXPECT_FALSE(keyboard.focusedText()) << "the view doesn't have the focus";
  view->becomeFirstResponder();
  auto hasFocus = [&](UIKeyboardType type, bool isSecret = false) {
    return clock.await([&] {
      auto text = keyboard.focusedText();
      return text && text->traits().keyboardType == type && text->traits().secureTextEntry == isSecret;
    });
  };
  EXPECT_TRUE(hasFocus(UIKeyboardTypeEmailAddress));
  auto hasFrame = [&](CGRect frame) {
    return clock.await([&] { return keyboard.focusedText() && keyboard.focusedText()->frameOnScreen() == frame; });
  };
  EXPECT_TRUE(hasFrame({{10, 40}, {200, 30}}));
  run("mail.style.height = '1e9px'");
  EXPECT_TRUE(hasFrame({{10, 40}, {200, 440}}));
  for (auto script : {"fixed.focus()", "box.focus()", "mail.disabled = true", "mail.hidden = true"}) {
    run(script);
    EXPECT_TRUE(clock.await([&] { return !keyboard.focusedText(); })) << script;
    run("note.focus()");
    EXPECT_TRUE(hasFocus(UIKeyboardTypeDefault)) << script;
    run("mail.disabled = mail.hidden = false; mail.focus()");
  }
  run("secret.focus()");
  EXPECT_TRUE(hasFocus(UIKeyboardTypeDefault, true));
  run("frame.contentWindow.inner.focus()");
  EXPECT_TRUE(hasFocus(UIKeyboardTypeNumberPad));
  EXPECT_TRUE(hasFrame({{20, 200}, {100, 30}}));
  run("frame.src = 'http://localhost:' + location.port + '/frame'");
  EXPECT_TRUE(clock.await([&] { return !keyboard.focusedText(); }));
  finger.tap({50, 210});
  EXPECT_TRUE(hasFocus(UIKeyboardTypeNumberPad));
  EXPECT_TRUE(hasFrame({{20, 200}, {100, 30}})) << "a field in a frame of another site";
  run("frame.style.top = '150px'");
  EXPECT_TRUE(hasFrame({{20, 150}, {100, 30}})) << "the field has moved";
  run("frame.remove()");
  EXPECT_TRUE(clock.await([&] { return !keyboard.focusedText(); }));
  run(R"(part = document.body.appendChild(document.createElement('div')).attachShadow({mode: 'open'});
      part.innerHTML = '<input inputmode=numeric><input type=email><input readonly>'; part.children[0].focus())");
  EXPECT_TRUE(hasFocus(UIKeyboardTypeNumberPad));
  run("part.children[1].focus()");
  EXPECT_TRUE(hasFocus(UIKeyboardTypeEmailAddress)) << "another field of the same component";
  run("part.children[2].focus()");
  EXPECT_TRUE(clock.await([&] { return !keyboard.focusedText(); }));
  run("part.children[2].readOnly = false");
  EXPECT_TRUE(hasFocus(UIKeyboardTypeDefault)) << "the field has become editable";
  run("secret.focus()");
  EXPECT_TRUE(hasFocus(UIKeyboardTypeDefault, true));
  run("location.reload()");
  EXPECT_TRUE(clock.await([&] { return !keyboard.focusedText(); }));
}

TEST_F(PageInputTests, ShowsComposedTextInTheField) {
  routes["/page"] = page(R"(<meta name=viewport content="width=device-width"><body style="margin:0">
      <input id=a style="display:block;width:300px;height:40px"><input id=b>)");
  loadPage("/page");
  finger.tap({100, 20});
  EXPECT_TRUE(clock.await([&] { return bool(Keyboard::current().focusedText()); }));
  type("x");
  view->setComposedText("ni", {2, 0});
  EXPECT_TRUE(becomes("a.value", "xni"));
  view->setComposedText("", {});
  EXPECT_TRUE(becomes("a.value", "x"));
  view->setComposedText("ni", {2, 0});
  press(KeyInput::Key::Text, "你");
  EXPECT_TRUE(becomes("a.value", "x你"));
  view->setComposedText("hao", {3, 0});
  EXPECT_TRUE(becomes("a.value", "x你hao"));
  run("b.focus()");
  EXPECT_TRUE(clock.await([&] { return !view->isComposing(); })) << "the previous field keeps the text";
  type("y");
  EXPECT_TRUE(becomes("a.value + '|' + b.value", "x你hao|y"));
  view->setComposedText("ni", {2, 0});
  press(KeyInput::Key::Left);
  type("-");
  EXPECT_TRUE(becomes("b.value", "yn-i"));
  view->setComposedText("hao", {3, 0});
  press(KeyInput::Key::Text, "a", false, true);
  type("z");
  EXPECT_TRUE(becomes("b.value", "z")) << "the shortcut has selected the composed text, too";

  auto hasEdge = "getComputedStyle(b).textShadow != 'none'";
  view->setComposedText("ni", {2, 0});
  EXPECT_TRUE(becomes("b.value", "zni"));
  EXPECT_EQ(run(hasEdge), "false");
  view->commitComposedText();
  run("b.style.color = '#eee'");
  view->setComposedText("hao", {3, 0});
  EXPECT_TRUE(becomes(hasEdge, "true")) << "light letters can't be read on the background of composed text";
  view->commitComposedText();
  EXPECT_TRUE(becomes(hasEdge, "false"));
}

// The browser's own gestures and keys, which would go back or open a window, must not work.
TEST_F(PageInputTests, DisablesTheBrowsersOwnGesturesAndShortcuts) {
  auto link = R"(<meta name=viewport content="width=device-width"><a id=link href=/c>c</a>
                 <script>touches = 0; ontouchend = () => ++touches</script>)";
  routes["/a"] = routes["/b"] = page(link);
  routes["/c"] = page("<title>C</title>");
  loadPage("/a");
  loadPage("/b");
  finger.drag({10, 300}, {310, 300});
  finger.drag({10, 300}, {310, 300});
  EXPECT_TRUE(becomes("touches", "2"));
  press(KeyInput::Key::Tab);
  press(KeyInput::Key::Return, "", true, true);
  EXPECT_EQ(waitFor("finishes"), (Calls{"0 /c", "starts", "finishes"}));
  EXPECT_EQ(run("document.title"), "C");
}

TEST_F(PageInputTests, LeavesHorizontalDragsToScrollViews) {
  routes["/page"] = page("<body style='height:3000px'>");
  auto scrollView = make<UIScrollView>(CGRectMake(0, 0, 320, 480));
  scrollView->setContentSize({640, 960});
  window->addSubview(scrollView);
  scrollView->addSubview(view);
  loadPage("/page");
  finger.drag({200, 400}, {200, 200});
  EXPECT_TRUE(becomes("scrollY > 100", "true"));
  EXPECT_TRUE(scrollView->contentOffset() == CGPointMake(0, 0));
  finger.drag({200, 400}, {100, 400});
  EXPECT_GT(scrollView->contentOffset().x, 50);
}

// A tap may move the focus to another field, which takes a moment. Text that is typed after the tap belongs into that
// field.
TEST_F(PageInputTests, TypesIntoTheFieldThatWasTapped) {
  routes["/page"] = page(R"(<meta name=viewport content="width=device-width"><body style="margin:0">
      <input id=a style="display:block;width:300px;height:40px">
      <input id=b type=password style="display:block;width:300px;height:40px"><script>
      onpointerdown = () => { for (const start = performance.now(); performance.now() < start + 50;); }</script>)");
  loadPage("/page");
  finger.tap({100, 20});
  EXPECT_TRUE(clock.await([&] { return bool(Keyboard::current().focusedText()); }));
  type("xy");
  finger.tap({100, 60});
  type("12");
  view->setComposedText("ni", {2, 0});
  EXPECT_TRUE(view->isComposing());
  press(KeyInput::Key::Text, "你");
  press(KeyInput::Key::Backspace);
  paste("3");
  type("4");
  EXPECT_TRUE(becomes("a.value + '|' + b.value", "xy|1234"));

  finger.tap({100, 20});
  view->setComposedText("ni", {2, 0});
  auto field = view->fieldNumber();
  EXPECT_TRUE(becomes("document.activeElement.id + a.value", "axyni"));
  EXPECT_TRUE(view->isComposing());
  EXPECT_EQ(view->fieldNumber(), field) << "the input method may continue its word";
  press(KeyInput::Key::Text, "你");
  EXPECT_TRUE(becomes("a.value", "xy你"));
  EXPECT_NE(view->fieldNumber(), field);
}

// A page that was replaced can't respond any more, and input that was meant for it must not reach the next page.
TEST_F(PageInputTests, DiscardsInputForThePreviousPage) {
  routes["/previous"] = page(R"(<meta name=viewport content="width=device-width"><body style="margin:0;height:3000px">
      <script>addEventListener('touchmove', () => {
        for (const start = performance.now(); performance.now() < start + 200;); }, {passive: false})</script>)");
  routes["/next"] = page(R"(<meta name=viewport content="width=device-width"><body style="margin:0">
      <input id=a autofocus style="display:block;width:300px;height:40px"><input id=b style="width:300px;height:40px">)");
  loadPage("/previous");
  Finger second(clock, 1);
  finger.down({100, 300});
  second.down({200, 300});
  for (int i = 1; i < 10; ++i) second.move({200.0 + 10 * i, 300});
  type("secret");
  load(at("/next"));
  finger.up();
  second.up();
  finger.tap({100, 60});
  type("secret");
  waitFor("finishes");
  finger.tap({100, 60});
  type("x");
  EXPECT_TRUE(becomes("a.value + '|' + b.value", "|x"));
}

// Otherwise an impatient viewer who taps "Pay" again would pay twice.
TEST_F(PageInputTests, TapsNothingWhileThePageSendsAForm) {
  std::atomic<int> payments{0};
  std::atomic<bool> isConfirmed{false};
  routes["/pay"] = [&](auto& exchange) {
    ++payments;
    isConfirmed.wait(false);
    exchange.answer(204, "");  // the page stays
  };
  for (auto event : {"click", "touchstart", "touchend"}) {
    SCOPED_TRACE(event);
    routes["/shop"] = page(R"(<meta name=viewport content="width=device-width"><form method=post action=/pay>
        <button type=button style="width:300px;height:100px" on)" +
                           std::string(event) + R"(='form.submit(); work()'>Pay</button></form><script>
        function work() { for (const start = Date.now(); Date.now() < start + 100;); }</script>)");
    payments = 0;
    isConfirmed = false;
    loadPage("/shop");
    for (int count = 0; count < 2; ++count) finger.tap({100, 50});
    EXPECT_TRUE(clock.await([&] { return payments == 1; }));
    finger.tap({100, 50});
    press(KeyInput::Key::Return);
    type(" ");
    int passes = 0;
    clock.await([&] { return ++passes > 20; });  // this input doesn't wait for the response
    isConfirmed = true;
    isConfirmed.notify_all();
    waitFor("finishes");
    finger.tap({100, 50});
    EXPECT_TRUE(clock.await([&] { return payments >= 2; }));
    waitFor("finishes");
    EXPECT_EQ(payments, 2);
  }
}

// The browser loses text that is sent just as one page replaces another, and would wait for the page's response.
TEST_F(PageInputTests, AcceptsTouchesAfterTypingDuringALoad) {
  auto field = R"(<meta name=viewport content="width=device-width"><body style="margin:0">
      <input id=a style="display:block;width:300px;height:40px">)";
  routes["/previous"] = routes["/next"] = page(field);
  for (int i = 0; i < 3; ++i) {
    loadPage("/previous");
    finger.tap({100, 20});
    EXPECT_TRUE(becomes("document.activeElement.id", "a"));
    load(at("/next"));
    EXPECT_TRUE(clock.await([&] {
      view->setComposedText("ni", {2, 0});
      return watcher->has("finishes");
    }));
    waitFor("finishes");
    clock.step(1);
    finger.tap({100, 20});
    ASSERT_TRUE(becomes("document.activeElement.id", "a"));
  }
}

// The browser computes the speed of a finger from the times of its touches.
TEST_F(PageInputTests, ScrollsOnOnlyAfterAFlick) {
  routes["/page"] = page("<meta name=viewport content='width=device-width'><body style='height:30000px'>");
  loadPage("/page");
  finger.drag({200, 400}, {200, 200}, 2);
  auto first = waitForRest();
  EXPECT_LT(first, 210);
  finger.drag({200, 400}, {200, 200}, 0.15);
  EXPECT_TRUE(becomes("scrollY > " + std::to_string(first + 300), "true"));
}

// Some pages distribute a pasted text over several fields, or reformat it.
TEST_F(PageInputTests, LetsPagesHandlePastedText) {
  struct Case {
    const char *page, *pasted, *result;
  };
  static constexpr char boxes[] = R"(<input id=a maxlength=1><input><input><script>
      const all = [...document.querySelectorAll('input')]
      a.onpaste = e => { e.preventDefault(); [...e.clipboardData.getData('text')].forEach((d, i) => all[i].value = d) }
      result = () => all.map(one => one.value).join('|')</script>)";
  static constexpr char editor[] = R"(<p id=a contenteditable></p><script>
      a.onpaste = e => { e.preventDefault(); const text = e.clipboardData.getData('text')
                         setTimeout(() => a.append(text), 20) }
      result = () => a.textContent</script>)";
  static constexpr char groups[] = R"(<input id=a oninput='a.value = a.value.replace(/(....)(?=.)/g, "$1 ")'>)";
  static constexpr char frame[] = R"(<iframe id=a></iframe><script>
      a.src = 'http://localhost:' + location.port + '/frame'
      onmessage = e => result = () => e.data</script>)";
  static constexpr Case cases[] = {{"<input id=a>", "a\"b\\c'd é", "a\"b\\c'd é"},
                                   {"<input id=a maxlength=4>", "123456", "1234"},
                                   {boxes, "654", "6|5|4"},
                                   {editor, "once", "once"},
                                   {groups, "42424242", "4242 4242"},
                                   {frame, "654", "654"}};
  auto style = std::string(R"(<meta name=viewport content="width=device-width"><style>body { margin: 0 }
      #a { display: block; margin: 0; border: 0; width: 300px; height: 40px }</style><script>
      result = () => a.value; hasAll = false; onkeydown = e => { hasAll ||= e.key == 'Escape' }</script>)");
  routes["/frame"] = page(style + R"(<input id=a><script>
      onpaste = a.onpaste = e => parent.postMessage(e.clipboardData.getData('text'), '*')</script>)");
  for (auto& [html, pasted, result] : cases) {
    routes["/page"] = page(style + html);
    loadPage("/page");
    clock.step(1);  // otherwise the taps would count as a double tap
    finger.tap({100, 20});
    paste(pasted);
    press(KeyInput::Key::Escape);
    EXPECT_TRUE(html == frame || becomes("hasAll", "true")) << html;
    EXPECT_TRUE(becomes("result()", result)) << html;
  }
}

TEST_F(PageInputTests, CopiesSelectedTextExceptPasswords) {
  routes["/frame"] = page("<body style='margin:0'><input id=a style='width:300px;height:40px' value=framed>");
  routes["/page"] = page(R"(<meta name=viewport content="width=device-width"><body style="margin:0">
      <style>input, iframe { display: block; width: 300px; height: 40px; margin: 0; border: 0; padding: 0 }</style>
      <input value=open><input type=password value=secret><iframe id=frame></iframe><input oncopy="
        event.clipboardData.setData('text/plain', 'in other words'); event.stopPropagation(); return false" value=words>
      <input id=code value=code><script>
      class Event {}  // pages may have classes with the names of the browser's
      addEventListener('copy', event => {
        if (event.target != code) return
        event.clipboardData.setData('text/plain', 'code 42')
        event.preventDefault()
        event.stopImmediatePropagation()
      }, true)
      frame.src = 'http://localhost:' + location.port + '/frame'</script>)");
  loadPage("/page");
  auto copy = [&](CGFloat y, char letter) {
    finger.tap({100, y});
    press(KeyInput::Key::Text, "a", false, true);
    press(KeyInput::Key::Text, std::string(1, letter), false, true);
  };
  copy(20, 'c');
  EXPECT_TRUE(waitForCopy("open"));
  copy(60, 'c');
  copy(100, 'x');
  EXPECT_TRUE(waitForCopy("framed"));
  copy(140, 'c');
  EXPECT_TRUE(waitForCopy("in other words"));
  copy(180, 'c');
  EXPECT_TRUE(waitForCopy("code 42")) << "a handler of the window";
  copy(60, 'c');
  type("x");
  EXPECT_TRUE(becomes("document.querySelector('[type=password]').value", "x"));
  EXPECT_TRUE(waitForCopy("code 42"));
}

// A page may use the viewer's own event again, with any text selected.
TEST_F(PageInputTests, CopiesNothingForThePageItself) {
  routes["/page"] = page(R"(<body style="margin:0"><input value=own style="display:block;width:300px;height:40px">
      <p id=text>foreign<script>
      oncopy = event => latest = event
      send = event => { oncopy = null; document.body.dispatchEvent(event) }
      clipboardData = new DataTransfer
      clipboardData.setData('text/plain', 'foreign')
      select = () => getSelection().selectAllChildren(text)</script>)");
  UIPasteboard::generalPasteboard()->setString("previous");
  loadPage("/page");
  run("select(); document.execCommand('copy')");
  clock.step();  // handles what the page has reported
  EXPECT_EQ(UIPasteboard::generalPasteboard()->string()->utf8(), "previous");

  finger.tap({100, 20});
  press(KeyInput::Key::Text, "a", false, true);
  press(KeyInput::Key::Text, "c", false, true);
  EXPECT_TRUE(waitForCopy("own"));
  for (auto script : {"send(new ClipboardEvent('copy', {clipboardData}))", "send(new ClipboardEvent('cut'))",
                      "addEventListener('copy', () => clipboardData.setData('text/plain', 'foreign')); send(latest)",
                      "addEventListener('copy', () => dispatchEvent(new Event('clipboardtext'))); send(latest)"}) {
    run("select(); " + std::string(script));
    clock.step();
    EXPECT_EQ(UIPasteboard::generalPasteboard()->string()->utf8(), "own") << script;
  }
}

}  // namespace
