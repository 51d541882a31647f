#include "tests/platform/UIKit/WebPages/WebViewTests.h"

namespace {

// A shop's page, with a "Pay" button at the top. The server counts the payments, and confirms as many as `confirm`
// says.
class PageFormsTests : public WebViewTests {
 protected:
  PageFormsTests() {
    routes["/pay"] = [this](auto& exchange) {
      int number = ++payments;
      for (int count; (count = confirmed) < number;) confirmed.wait(count);
      exchange.answer(204, "");
    };
    routes["/key"] = [this](auto& exchange) {
      hasReceivedKey = true;
      exchange.answer(204, "");
    };
  }
  ~PageFormsTests() override { confirm(1000); }
  void confirm(int count) {
    confirmed = count;
    confirmed.notify_all();
  }
  static std::string document(const std::string& body) {
    return R"(<meta name=viewport content="width=device-width"><style>
        body { margin: 0 } button, iframe, [type=image] { display: block; width: 300px; height: 100px; border: 0 }
        </style><body onkeydown='event.key == "k" && fetch("/key")'>)" +
           body;
  }
  void loadShop(const std::string& body) {
    routes["/shop"] = page(document(body));
    loadPage("/shop");
    clock.step(1);
  }
  // Taps the button until the server has received this number of payments.
  void pay(int count) {
    for (int taps = 0; taps < 200 && payments < count; ++taps) {
      finger.tap({100, 50});
      int passes = 0;
      clock.await([&] { return payments >= count || ++passes > 10; });
    }
  }

  std::atomic<int> payments{0}, confirmed{0};
  std::atomic<bool> hasReceivedKey{false};
};

constexpr char form[] = "<form method=post action=/pay><button>Pay</button></form>";
constexpr char createdForm[] = R"(<button onclick='
    const form = document.body.appendChild(document.createElement("form"))
    form.method = "post"
    form.action = "/pay"
    form.submit()'>Pay</button>)";

// Otherwise an impatient viewer would pay twice.
TEST_F(PageFormsTests, SendsAFormOnceUntilItsResponseArrives) {
  routes["/form"] = [](auto& exchange) {  // with this header field, a frame would get a process of its own
    exchange.answer(200, document(form), "Content-Type: text/html\r\nOrigin-Agent-Cluster: ?1\r\n");
  };
  std::pair<const char*, std::string> shops[] = {
      {"in the page", form},
      {"in a frame", "<iframe src=/form></iframe>"},
      {"in a frame of another site",
       "<iframe id=frame></iframe><script>frame.src = 'http://localhost:' + location.port + '/form'</script>"},
      {"in a frame that a script has written",
       "<iframe id=frame></iframe><script>inner = frame.contentDocument; inner.open(); inner.write(`" + document(form) +
           "`); inner.close()</script>"},
      {"in a component",
       "<div id=part></div><script>part.attachShadow({mode: 'open'}).innerHTML = `" + document(form) + "`</script>"},
      {"with its response in a frame",
       "<form method=post action=/pay target=bank><button>Pay</button></form><iframe name=bank></iframe>"},
      {"submitted by a script",
       "<form method=post action=/pay></form><button onclick='document.forms[0].submit()'>Pay</button>"},
      {"created by a script", createdForm},
      {"with an image button", "<form method=post action=/pay><input type=image name=pay></form>"},
      {"that its handler changes",
       "<form method=post action=/pay onsubmit='code.value = Math.random()'><button>Pay</button><input type=hidden "
       "name=code id=code></form>"},
      {"that its handler encrypts first",
       "<form method=post action=/pay onsubmit='event.preventDefault(); code.value = Math.random(); setTimeout(() => "
       "this.submit())'><button name=card value=1>Pay</button><input type=hidden name=code id=code></form>"},
      {"that a button outside of it encrypts first",
       "<form method=post action=/pay></form><button onclick='setTimeout(() => document.forms[0].submit(), 150)'>Pay"
       "</button>"},
      {"whose button also submits it with a script",
       "<form method=post action=/pay><button name=card value=1 onclick='form.submit()'>Pay</button></form>"},
      {"whose button and handler do both",
       "<form method=post action=/pay onsubmit='code.value = 7'><button name=card value=1 onclick='form.submit()'>Pay"
       "</button><input type=hidden name=code id=code></form>"},
      {"submitted by a link",
       "<form method=post action=/pay></form><a href='javascript:document.forms[0].submit()'><button>Pay</button></a>"},
      {"whose button is drawn anew",
       "<form method=post action=/pay onsubmit='setTimeout(() => innerHTML += ``)'><button>Pay</button></form>"},
      {"whose handler sends another form",
       "<form method=post action=/pay onsubmit='device.submit()'><button>Pay</button></form><form id=device "
       "method=post action=/form target=bank></form><iframe name=bank></iframe>"},
      {"with the names of the browser's functions",
       "<script>class Event {}</script><form method=post action=/pay><input type=hidden name=submit><input type=hidden "
       "name=dispatchEvent></form><button onclick='HTMLFormElement.prototype.submit.call(document.forms[0])'>Pay"
       "</button>"}};
  for (auto& [where, body] : shops) {
    payments = 0;
    hasReceivedKey = false;
    confirm(0);
    loadShop(body);
    pay(1);
    finger.tap({100, 300});  // misses the button
    finger.tap({103, 55});
    press(KeyInput::Key::Return);  // the button has the focus
    type(" k");
    EXPECT_TRUE(clock.await([&] { return bool(hasReceivedKey); })) << where;
    EXPECT_EQ(payments, 1) << where;
    confirm(1);
    pay(2);  // the page is still there, and may be used again
    EXPECT_EQ(payments, 2) << where;
    confirm(1000);
  }
}

TEST_F(PageFormsTests, SendsAFormThatThePageHasRejectedBefore) {
  loadShop(R"(<form method=post action=/pay onsubmit="++attempts; new FormData(this); return isComplete">
      <button>Pay</button></form><script>isComplete = false; attempts = 0</script>)");
  finger.tap({100, 50});
  EXPECT_TRUE(becomes("attempts", "1"));
  run("isComplete = true");
  finger.tap({100, 50});
  EXPECT_TRUE(clock.await([&] { return payments == 1; }));
}

TEST_F(PageFormsTests, SendsAFormOnceIfItsButtonWasTappedTwiceBefore) {
  loadShop(R"(<form method=post action=/pay onsubmit="event.preventDefault(); ++taps"><button>Pay</button></form>
      <script>taps = 0</script>)");
  for (auto taps : {"1", "2"}) {
    finger.tap({100, 50});
    EXPECT_TRUE(becomes("taps", taps));
  }
  // The page has encrypted the card for each tap, and sends it twice.
  run(R"(for (const pause of [0, 200]) setTimeout(() => document.forms[0].submit(), pause)
      setTimeout(() => fetch('/key'), 400))");
  EXPECT_TRUE(clock.await([&] { return payments > 0 && hasReceivedKey; }));
  EXPECT_EQ(payments, 1);
}

TEST_F(PageFormsTests, SendsAFormOnceIfReturnHasClickedItsButton) {
  loadShop(R"(<form method=post action=/pay target=bank onsubmit='++submissions'>
      <button type=button id=go onclick='send.click()'>Pay</button><input type=submit id=send hidden><input onkeydown='
      if (event.key != "Enter") return
      event.preventDefault()
      go.click()'></form><iframe name=bank></iframe><button id=next onclick='++steps'>Next picture</button><script>submissions = steps = 0</script>)");
  finger.tap({50, 110});
  press(KeyInput::Key::Return);
  EXPECT_TRUE(clock.await([&] { return payments == 1; }));
  finger.tap({100, 50});
  run("setTimeout(() => next.click(), 200)");  // the page also shows the next picture by itself
  EXPECT_TRUE(becomes("steps", "1"));
  finger.tap({100, 280});
  type("k");
  EXPECT_TRUE(clock.await([&] { return bool(hasReceivedKey); }));
  EXPECT_EQ(run("submissions"), "1");
  EXPECT_EQ(run("steps"), "2");
}

TEST_F(PageFormsTests, SendsAFormOnceAfterACheckOfTheDevice) {
  routes["/device"] = page("<script>parent.isChecked = true</script>");
  loadShop(R"(<form method=post action=/pay></form><button onclick='++taps; device.submit()'>Pay</button>
      <form id=device method=post action=/device target=bank></form><iframe name=bank></iframe>
      <script>taps = 0; isChecked = false</script>)");
  finger.tap({100, 50});
  EXPECT_TRUE(becomes("isChecked", "true"));
  clock.step(2);  // the response has released the button
  run("document.forms[0].submit()");
  EXPECT_TRUE(clock.await([&] { return payments == 1; }));
  finger.tap({100, 50});
  type("k");
  EXPECT_TRUE(clock.await([&] { return bool(hasReceivedKey); }));
  confirm(1);
  EXPECT_TRUE(becomes("taps", "1"));
}

// As in all browsers, such a form replaces the first one.
TEST_F(PageFormsTests, SendsAnotherFormMeanwhile) {
  for (auto body : {"<form method=post action=/pay><button name=card value=1>Pay</button><button name=card "
                    "value=2>Pay</button></form>",
                    "<form method=post action=/pay><button>Pay</button></form><form method=post "
                    "action='/pay?later'><button>Pay later</button></form>"}) {
    payments = 0;
    confirm(0);
    loadShop(body);
    pay(1);
    finger.tap({100, 150});
    EXPECT_TRUE(clock.await([&] { return payments == 2; })) << body;
    confirm(1000);
  }
}

TEST_F(PageFormsTests, SendsAFormAgainAfterAnotherChoice) {
  for (auto choice :
       {"<button type=button>Other price</button>", "<input type=checkbox class=choice>", "<input class=choice>"}) {
    payments = 0;
    confirm(0);
    loadShop("<style>.choice { width: 300px; height: 100px }</style>" + std::string(form) + choice);
    pay(1);
    finger.tap({100, 150});
    type("2");
    pay(2);
    EXPECT_EQ(payments, 2) << choice;
    confirm(1000);
  }
}

// The browser sends only the last of them.
TEST_F(PageFormsTests, SendsTheLastFormOfSeveralAtOnce) {
  loadShop(R"(<form method=post action=/pay onsubmit="action = '/key'">
      <button onclick='form.submit()'>Pay</button></form>)");
  finger.tap({100, 50});
  EXPECT_TRUE(clock.await([&] { return bool(hasReceivedKey); }));
  EXPECT_EQ(payments, 0);
}

TEST_F(PageFormsTests, SendsAFormAgainToANewFrame) {
  loadShop(R"(<form method=post action=/pay target=bank></form><div id=part></div><script>
      function openBank() {
        part.innerHTML = '<iframe name=bank></iframe>'
        document.forms[0].submit()
      }</script>)");
  for (int count : {1, 2}) {
    run("openBank()");
    EXPECT_TRUE(clock.await([&] { return payments == count; }));
  }
}

// Banks let a hidden frame ask again and again whether the viewer has confirmed a payment.
TEST_F(PageFormsTests, SendsAFormAgainOnceItsFrameHasResponded) {
  for (std::string event : {"load", "message"}) {
    std::atomic<int> requests{0};
    routes["/state"] = [&](auto& exchange) {
      ++requests;
      exchange.answer(200, "<script>parent.postMessage('', '*')</script>", "Content-Type: text/html\r\n");
    };
    loadShop(R"(<base target=bank><form method=post action=/state></form><iframe name=bank></iframe><script>
        let count = 0
        const ask = () => ++count > 20 || document.forms[0].submit()
        const source = ')" +
             event + R"(' == 'load' ? document.querySelector('iframe') : window
        source.addEventListener(')" +
             event + R"(', ask)
        ask()</script>)");
    EXPECT_TRUE(clock.await([&] { return requests == 20; })) << event;
  }
}

// Other browsers ask the viewer first.
TEST_F(PageFormsTests, SendsNoFormAgainToReloadItsPage) {
  routes["/paid"] = [&](auto& exchange) {
    ++payments;
    exchange.answer(200, "<title>Thank you</title>", "Content-Type: text/html\r\n");
  };
  loadShop("<form method=post action=/paid><button>Pay</button></form>");
  finger.tap({100, 50});
  waitFor("finishes");
  view->reload();
  waitFor("fails: The page came from a form, which isn't sent again.");
  EXPECT_EQ(run("document.title"), "Thank you");
  EXPECT_EQ(payments, 1);
}

TEST_F(PageFormsTests, RunsTheScriptOfAFormEachTime) {
  for (auto body :
       {"<form method=post action='javascript:void ++count'><button>Say</button></form>",
        "<form method=post onsubmit='++count; return false'></form><button onclick='"
        "document.forms[0].dispatchEvent(new Event(`submit`)); new FormData(document.forms[0])'>Say</button>"}) {
    loadShop(body + std::string("<script>count = 0</script>"));
    for (auto count : {"1", "2", "3"}) {
      finger.tap({100, 50});
      EXPECT_TRUE(becomes("count", count)) << body;
    }
  }
}

TEST_F(PageFormsTests, SendsFormsOfOtherFramesMeanwhile) {
  routes["/form"] = page(document(form));
  loadShop("<iframe src=/form></iframe><iframe src=/form></iframe>");
  pay(1);
  finger.tap({100, 150});
  EXPECT_TRUE(clock.await([&] { return payments == 2; }));
}

TEST_F(PageFormsTests, SendsAFormAgainAfterItsWindowHasClosed) {
  loadShop("<form method=post action=/pay target=_blank><button>Pay</button></form>");
  for (int count : {1, 2}) {
    pay(count);
    EXPECT_TRUE(clock.await([&] { return view->canGoBack(); }));
    clock.step(1);
    view->goBack();
  }
}

}  // namespace
