#include "tests/platform/UIKit/WebPages/WebViewTests.h"

namespace {

class PageListsTests : public WebViewTests {
 protected:
  static constexpr char head[] = R"(<meta name=viewport content="width=device-width"><body style="margin:0"><script>
      events = []
      takeEvents = () => events.splice(0).join(' ')
      for (const type of ['input', 'change', 'keydown', 'blur'])
        addEventListener(type, event => events.push(type), true)
      onmessage = event => document.title = event.data</script>)";
  static std::string list(const std::string& style = "") {
    return "<select id=s onchange='top.postMessage(value, `*`)' style='position:absolute;margin:0;left:10px;top:10px;"
           "width:200px;height:40px;" +
           style + "'><option>January<option>February<option>March</select>";
  }
  PageListsTests() { view->setScalesPageToFit(true); }
  void show(const std::string& body) {
    routes["/page"] = [=](auto& exchange) {
      exchange.answer(200, head + body,
                      "Content-Type: text/html\r\n"
                      "Content-Security-Policy: style-src 'none'; style-src-attr 'unsafe-inline'\r\n");
    };
    loadPage("/page");
  }
  void open(const std::string& choice, CGPoint field = {110, 30}) {
    finger.tap(field);
    ASSERT_TRUE(clock.await([&] { return Finger::canReach(choice); }));
    clock.step(1);
  }
  // Waits until the list has closed. Its animation takes a moment, and so may the browser's report.
  void waitUntilClosed() {
    auto isOpen = [&] { return window->subviews()->count() > 1; };
    for (int moments = 0; moments < 100 && isOpen(); ++moments) {
      int passes = 0;
      clock.await([&] { return ++passes > 10; });
      clock.step(0.5);
    }
    ASSERT_FALSE(isOpen());
  }
};

// The list is shown beside its field, wherever the field lies and whatever style the page gives it.
TEST_F(PageListsTests, OpenBesideTheirFieldAndSelectByTap) {
  auto otherSite = "http://localhost:" + std::to_string(server.port());
  routes["/frame"] = page(list());
  constexpr CGFloat below = 142, above = -54;  // distances from the centre of the field to that of the third choice
  const struct {
    const char* description;
    std::string body;
    CGPoint position = {110, 30};
    CGFloat distance = below;  // to the third choice
  } cases[] = {
      {"plain", list()},
      {"without the browser's style", list("appearance:none;background:red")},
      {"invisible above text", "<div>January</div>" + list("opacity:0")},
      {"cut off and moved",
       "<div style='position:absolute;overflow:hidden;width:150px;height:60px;transform:"
       "translate(50px,420px)'>" +
           list() + "</div>",
       {130, 450},
       above},
      {"on a page that is shown smaller", "<meta name=viewport content='width=640'>" + list(), {55, 15}, 132},
      {"in a dialog", "<dialog id=d style='margin:0;padding:0;border:0;width:300px;height:300px'>" + list() +
                          "</dialog><script>d.showModal()</script>"},
      {"in a shadow", "<div id=d></div><template id=t>" + list() +
                          "</template><script>d.attachShadow({mode: 'open'}).append(t.content)</script>"},
      {"in a frame of another site",
       "<iframe style='position:absolute;border:0;left:20px;top:300px;height:60px' "
       "src='" +
           otherSite + "/frame'></iframe>",
       {130, 330},
       above},
  };
  for (auto& c : cases) {
    SCOPED_TRACE(c.description);
    show(c.body);
    open("March", c.position);
    finger.tap({c.position.x, c.position.y + c.distance});
    EXPECT_TRUE(becomes("document.title", "March"));
    waitUntilClosed();
  }
}

TEST_F(PageListsTests, SelectByKeys) {
  show(R"(<select id=s style="width:200px;height:60px"><option hidden>Where?
      <optgroup label=Near><option value=1>France<option value=2 disabled>Finland</optgroup>
      <option value=3>Fiji<option value=4>United Arab Emirates<option value=5>United Kingdom</select>)");
  using Key = KeyInput::Key;
  const struct {
    std::vector<KeyInput> keys;
    const char *value, *events;
  } cases[] = {
      {{{Key::Down}, {Key::Return}}, "1", "input change"},
      {{{Key::Down}, {Key::Tab}}, "3", "input change"},
      {{{Key::End}, {Key::Up}, {Key::Text, " "}}, "4", "input change"},
      {{{Key::Home}, {Key::Escape}}, "4", ""},
      {{{Key::Text, "f"}, {Key::Text, "f"}, {Key::Return}}, "3", "input change"},
      {{{Key::Text, "u"}, {Key::Text, "N"}, {Key::Return}}, "4", "input change"},
      {{{Key::Text, "u"}, {Key::Return}}, "5", "input change"},
      {{{Key::Return}}, "5", ""},
  };
  for (auto& c : cases) {
    SCOPED_TRACE(&c - cases);
    open("Fiji");
    for (auto& key : c.keys) press(key.key, key.text);
    waitUntilClosed();
    EXPECT_TRUE(becomes("s.value", c.value));
    EXPECT_EQ(run("takeEvents()"), c.events);
    clock.step(2);
  }
  press(Key::Text, " ");
  EXPECT_TRUE(clock.await([&] { return Finger::canReach("Fiji"); })) << "a key opens the list, too";
  press(Key::Escape);
  waitUntilClosed();
}

TEST_F(PageListsTests, UpdateAndCloseWithThePage) {
  show(list() + "<input id=i style='position:absolute;top:400px'>");
  open("March");
  run("s.append(new Option('April')); s.options[0].remove()");
  EXPECT_TRUE(clock.await([&] { return Finger::canReach("April"); }));
  EXPECT_FALSE(Finger::canReach("January"));
  finger.tapText("April");
  EXPECT_TRUE(becomes("document.title", "April"));
  for (auto script : {"s.blur()", "i.focus()", "s.hidden = true", "s.remove()", "location.reload()"}) {
    SCOPED_TRACE(script);
    show(list() + "<input id=i>");
    open("March");
    run(script);
    waitUntilClosed();
  }
}

// The browser would open calendars and clocks in windows that aren't visible. Tapping the symbol in the field must not
// end typing.
TEST_F(PageListsTests, LeaveDatesToTyping) {
  show("<input id=d type=date style='position:absolute;left:0;top:0;width:200px;height:40px;padding:0;border:0'>");
  finger.tap({190, 20});
  EXPECT_TRUE(becomes("document.activeElement.id + d.matches(':open')", "dfalse"));
  type("02031985");
  EXPECT_TRUE(becomes("d.value", "1985-02-03"));
}

}  // namespace
