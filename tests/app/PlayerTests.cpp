// Tests films in the browser's player: the controls above the film, and how it ends.
#include "app/Classes/Films/FilmScreens.h"
#include "app/Classes/Films/QVDMoviePlayerController.h"
#include "catalogue/Streams.h"
#include "framework/Classes/Mappings/QWMappingManager.h"
#include "framework/Classes/Styles/QWStyleManager.h"
#include "platform/CoreAnimation/ScreenPicture.h"
#include "platform/Foundation/DeviceProfile.h"
#include "platform/Foundation/NSNotificationCenter.h"
#include "platform/Foundation/Web/WebTransfer.h"
#include "platform/UIKit/Controllers/UINavigationController.h"
#include "platform/UIKit/WebPages/Browser.h"
#include "tests/Environment.h"
#include "tests/Finger.h"
#include "tests/Web.h"
#include "tests/app/Online.h"

namespace {

class Player : public Online, protected WebServer {
 protected:
  Player() {
    WebTransfer::trustAuthorities(Catalogue::authority());
    WebTransfer::setHostOverrides(
        {{"films.test", "127.0.0.1"}});                    // lets a server in the viewer's own network have a name
    static auto& browser = *new std::shared_ptr<Browser>;  // starting the browser takes a moment
    browser = Browser::running(1.25);                      // the scale of films on a tablet
    QWStyleManager::defaultManager()->loadContentOfFileNamed("QVDStyles");
    window->setRootViewController(page);
    window->makeKeyAndVisible();
    for (auto language : {"fr", "en"}) settings()->setMoviesLanguage(language);  // loads the bundle's texts
    settings()->setCaptionsLanguage("fr");
    film->setTitle("Moth Season");
    film->setStreamURL(make<QVDStreamUrlResource>());
    film->streamURL()->setRemoteURL(url(catalogue.address("streams/moth-season/360p.mp4")));
    film->setCaptionsURLs(dictionaryOf({{"fr", url(catalogue.address("captions/moth-season/fr.ttxt"))}}));
  }
  ~Player() override {
    window->setHidden(true);
    window->setRootViewController(nullptr);
    clock.step(1);
    QWStyleManager::defaultManager()->setTree(nullptr);
  }

  Ref<QVDMoviePlayerController> player() const {
    auto screen = as<UINavigationController>(page->presentedViewController());
    return screen ? as<QVDMoviePlayerController>(screen->topViewController()) : nullptr;
  }
  Ref<UIWebView> webView() const { return as<UIWebView>(player()->playback()->view()); }
  String run(const char* script) { return player() ? webView()->stringByEvaluatingJavaScriptFromString(script) : ""; }
  double time() { return run("document.querySelector('video')?.currentTime")->doubleValue(); }
  // Waits until the film plays, and returns whether it does. The buttons must still be visible then, however long that
  // takes.
  bool startsPlaying() {
    if (!clock.await([&] { return time() > 0; })) return false;
    watch(0.1);
    return true;
  }
  bool showsSpinner() const {  // whether the viewer sees that the film is loading
    for (auto& each : player()->view()->subviews())
      if (is<UIActivityIndicatorView>(each)) return !as<UIView>(each)->hidden();
    return false;
  }
  bool offersPause() const {
    return as<UIBarButtonItem>(player()->toolbarItems()[0])->systemItem() == UIBarButtonSystemItemPause;
  }
  String clockText() const {
    return as<UILabel>(as<UIBarButtonItem>(player()->toolbarItems()[2])->customView())->text();
  }
  Ref<UISlider> slider() const { return as<UISlider>(as<UIBarButtonItem>(player()->toolbarItems()[1])->customView()); }
  // Lets time pass in small steps, so the player receives every state of the film, however busy the browser is.
  void watch(double seconds, double step = 0.05) {
    for (; seconds > step / 2; seconds -= step) {
      run("1");  // returns once the page has handled all earlier events
      clock.step(step);
    }
  }
  bool isMarkedAsPlaying() {
    clock.step();
    bool isActive = UIApplication::sharedApplication()->networkActivityIndicatorVisible();
    EXPECT_EQ(isActive, bool(document()->currentlyPlayingMovie()));
    return isActive;
  }
  void setNetwork(NetworkStatus status) {
    NetworkReachability::setStatus(status);
    clock.step();
  }

  const CGPoint play{27, 746}, middle{467, 746}, end{1000, 746};  // the play button, and positions on the slider
  Finger finger{clock};
  Ref<QVDMovie> film = Viewer::film("moth-season");
  Ref<UIViewController> page = make<UIViewController>();
  Ref<UIWindow> window = make<UIWindow>(UIScreen::mainScreen()->bounds());
};

TEST_F(Player, ShowsCaptionsAndIsMarkedAsPlaying) {
  playFilm(film, page);
  playFilm(film, page);  // as if the viewer had tapped twice
  Weak<QVDMoviePlayerController> weak = player();
  ASSERT_TRUE(clock.await([&] { return time() > 1 && player()->captions(); }));
  watch(1);
  EXPECT_TRUE(player()->captionLabel()->text()->hasPrefix("Dans une station de recherche"));
  EXPECT_TRUE(isMarkedAsPlaying());
  EXPECT_EQ(document()->currentlyPlayingMovie(), film);
  EXPECT_EQ(player()->navigationController()->view()->frame(), window->bounds()) << "the player covers the window";

  setNetwork(NotReachable);
  setNetwork(ReachableViaWiFi);
  EXPECT_FALSE(webView()->loading()) << "the film would start again";

  finger.tapText("Done");
  clock.step(1);
  EXPECT_FALSE(page->presentedViewController());
  EXPECT_FALSE(isMarkedAsPlaying());
  EXPECT_FALSE(weak.get()) << "the sound would go on";
}

// The film was downloaded without captions. No alert may cover it, and the captions appear as soon as they can.
TEST_F(Player, WaitsForCaptionsWithoutDisturbingTheFilm) {
  auto file = bundle.write("film.mp4", streamOf(*filmNamed("moth-season"), "360p"));
  film->streamURL()->setLocalURL(NSURL::fileURLWithPath(file));
  film->setDownloadedDate(NSDate::date());
  catalogue.answerInstead("captions", [](auto& exchange) { exchange.answer(503, ""); });
  setNetwork(NotReachable);
  playFilm(film, page);
  ASSERT_TRUE(startsPlaying());
  watch(1);
  EXPECT_FALSE(Finger::canReach("Dismiss"));
  EXPECT_TRUE(catalogue.asked("captions").empty());
  setNetwork(ReachableViaWiFi);
  EXPECT_TRUE(comes([&] { return player() && player()->captions(); }));
  EXPECT_EQ(catalogue.asked("captions").size(), 2u);
}

TEST_F(Player, PausesWithTheSpaceKeyAndDoesNotZoom) {
  playFilm(film, page);
  ASSERT_TRUE(startsPlaying());
  clock.step(1);
  auto isPaused = [&] {
    return run("film = document.querySelector('video'); String(film.paused && !film.ended)")->boolValue();
  };
  for (bool repeats : {false, true, true, true}) DesktopInput::key({KeyInput::Key::Text, " ", false, false, repeats});
  EXPECT_TRUE(clock.await(isPaused));
  EXPECT_FALSE(offersPause());
  for (int i = 0; i < 20; ++i, clock.step(0.02)) DesktopInput::wheel({{500, 400}, {0, 60}, true});
  clock.step(1);
  DesktopInput::key({KeyInput::Key::Text, " "});
  EXPECT_TRUE(clock.await([&] { return !isPaused(); }));
  EXPECT_EQ(run("visualViewport.scale")->doubleValue(), 1);
}

TEST_F(Player, ShowsAndHidesItsButtonsTogether) {
  playFilm(film, page);
  EXPECT_TRUE(startsPlaying());
  run("film.loop = true");
  auto bars = player()->navigationController();
  auto areVisible = [&] {
    EXPECT_EQ(bars->navigationBarHidden(), bars->toolbarHidden());
    EXPECT_EQ(player()->view()->frame(), window->bounds()) << "the film keeps its size";
    return !bars->toolbarHidden();
  };
  clock.step(3);
  EXPECT_TRUE(areVisible());
  EXPECT_TRUE(comes([&] { return !areVisible(); }));
  for (bool isShown : {true, false, true}) {
    finger.tap({500, 300});
    clock.step(1);
    EXPECT_EQ(areVisible(), isShown);
  }
  finger.tap(play);
  clock.step(5);
  EXPECT_TRUE(areVisible()) << "the buttons stay while the film is paused";
  run("film.currentTime = 0");
  clock.step(1);
  run("places = 0; film.addEventListener('seeked', () => ++places)");
  finger.drag({60, 746}, {500, 746});
  EXPECT_TRUE(comes([&] { return run("String(film.paused && !film.seeking && film.currentTime > 5)")->boolValue(); }));
  EXPECT_GT(run("places")->intValue(), 1) << "the film follows the slider during the drag";
  finger.tap({200, 746});
  EXPECT_TRUE(comes([&] { return run("String(film.currentTime > 2 && film.currentTime < 5)")->boolValue(); }));
  EXPECT_TRUE(clockText()->hasPrefix("0:0")) << clockText()->utf8();
  finger.tap(play);
  EXPECT_TRUE(comes([&] { return !areVisible(); }));
}

TEST_F(Player, ClosesWhenTheFilmIsOver) {
  playFilm(film, page);
  EXPECT_TRUE(startsPlaying());
  clock.step(1);
  finger.tap(play);
  finger.tap(middle);
  finger.drag(middle, end);
  EXPECT_TRUE(comes([&] { return run("String(film.ended && !film.seeking)")->boolValue(); }));
  clock.step(2);
  ASSERT_TRUE(player()) << "a paused film that is moved to its end stays open";
  finger.tap(play);
  EXPECT_TRUE(comes([&] { return time() > 0 && time() < 5; })) << "the film starts again";
  run("film.currentTime = film.duration - 0.1");
  EXPECT_TRUE(comes([&] { return !player(); }));
}

// The browser displays the frame at a new position before it reports that the film is ready there.
TEST_F(Player, ShowsASpinnerUntilAPausedFilmIsReady) {
  playFilm(film, page);
  EXPECT_TRUE(startsPlaying());
  watch(1);
  finger.tap(play);
  watch(1.4);
  run("has = film.HAVE_METADATA; film.__defineGetter__('readyState', () => has)");
  finger.tap(middle);
  watch(0.4);
  EXPECT_FALSE(showsSpinner()) << "the spinner only appears after a delay";
  watch(0.5);
  EXPECT_TRUE(showsSpinner());
  EXPECT_TRUE(clock.await([&] { return run("String(!film.seeking)")->boolValue(); }));
  watch(0.2);
  EXPECT_TRUE(showsSpinner());
  run("has = film.HAVE_ENOUGH_DATA");
  watch(0.1);
  EXPECT_FALSE(showsSpinner());
}

// Each of these servers only sends a part of the film.
TEST_F(Player, ShowsTheStateOfTheFilmWithAnyServer) {
  using namespace std::literals;
  auto complete = streamOf(*filmNamed("moth-season"), "360p"),
       length = "Content-Length: " + std::to_string(complete.size()) + "\r\n";
  auto part = complete.substr(0, complete.size() / 3);
  auto sound = "RIFF\xff\xff\xff\xffWAVEfmt \x10\0\0\0\1\0\1\0\x40\x1f\0\0\x40\x1f\0\0\1\0\x8\0data\xff\xff\xff\xff"s;
  struct {
    std::string path, fields, body;
    bool plays, hasLength, canMove;
  } const servers[] = {{"/late", length + "Accept-Ranges: bytes\r\n", "", false, false, false},
                       {"/slow", length + "Accept-Ranges: bytes\r\n", part, true, true, true},
                       {"/simple", length, part, true, true, false},
                       {"/strict", length + "Accept-Ranges: bytes\r\nCross-Origin-Resource-Policy: same-origin\r\n",
                        part, true, true, true},
                       {"/endless", "", sound + std::string(400000, '\x80'), true, false, false}};
  for (auto& server : servers)
    routes[server.path] = [&](auto& exchange) {
      if (auto range = exchange.request.header("range"); range.empty() || range == "bytes=0-") {
        exchange.head(200, "Content-Type: video/mp4\r\n" + server.fields);
        exchange.send(server.body);
      }
      exchange.stall();
    };
  for (auto& server : servers) {
    SCOPED_TRACE(server.path);
    film->streamURL()->setRemoteURL(url("http://films.test:" + std::to_string(this->server.port()) + server.path));
    playFilm(film, page);
    ASSERT_TRUE(comes([&] { return server.plays ? time() > 0.2 : run("film.networkState")->intValue() == 2; }));
    run("Date.now = () => 1e15");
    run("film.playbackRate = 0.1");  // otherwise the film would reach the end of its part on a busy machine
    watch(1);
    ASSERT_TRUE(player()) << "a changed date mustn't count as a timeout";
    EXPECT_EQ(showsSpinner(), !server.plays);
    EXPECT_EQ(clockText()->containsString(" / "), server.hasLength);

    auto timeBefore = time();
    finger.tap(middle);
    watch(1);
    EXPECT_EQ(showsSpinner(), server.canMove || !server.plays);
    EXPECT_EQ(time() > 9, server.canMove);
    EXPECT_GE(time(), timeBefore) << "the film mustn't start again";
    for (bool plays : {false, true}) {
      finger.tap(play);
      EXPECT_EQ(offersPause(), plays);
      EXPECT_EQ(run("film.paused")->boolValue(), !plays);
    }
    finger.tapText("Done");
    clock.step(1);
    EXPECT_FALSE(player());
  }
}

TEST_F(Player, ClosesAfterFilmsThatCannotBePlayed) {
  routes["/text"] = [](auto& exchange) { exchange.answer(200, "no film", "Content-Type: video/mp4\r\n"); };
  routes["/file"] = [](auto& exchange) { exchange.answer(200, "no film", "Content-Type: application/zip\r\n"); };
  routes["/silent"] = [](auto& exchange) { exchange.stall(); };
  routes["/page"] = [](auto& exchange) {
    exchange.answer(200, "<video></video><script>Array.prototype.join = () => '1'</script>",
                    "Content-Type: text/html\r\n");
  };
  for (std::string address : {"", "/text", "/file", "/gone", "/silent", "/page"}) {
    film->streamURL()->setRemoteURL(address.empty() ? nullptr : at(address));
    playFilm(film, page);
    bool isSilent = address == "/silent";
    EXPECT_TRUE(!isSilent || comes([&] { return run("lastProgress -= 60000")->length() > 0; })) << "a minute passes";
    EXPECT_TRUE(comes([&] { return !page->presentedViewController(); })) << address;
    clock.step(1);
    finger.tapText("OK");
    clock.step(1);
    EXPECT_TRUE(window->isKeyWindow());
  }
}

TEST_F(Player, ContinuesInANewBrowserOrCloses) {
  EnvironmentVariable path("PATH", getenv("PATH"));
  auto crash = [&] {
    Browser::running(1.25)->send("Browser.crash", dictionaryOf({}));
    EXPECT_TRUE(clock.await([&] { return !time(); }));
  };
  playFilm(film, page);
  EXPECT_TRUE(startsPlaying());
  crash();
  EXPECT_TRUE(comes([&] { return time() > 0; }));
  watch(0.5);
  path.set("/nowhere");
  crash();
  for (bool isPlaying : {true, false}) {
    isPlaying ? watch(100, 0.5) : playFilm(film, page);
    EXPECT_TRUE(comes([&] { return !page->presentedViewController(); }));
    clock.step(1);
    finger.tapText("OK");
    clock.step(1);
  }
}

TEST_F(Player, IsBlackBeforeTheFilmStarts) {
  routes["/slow"] = [](auto& exchange) {
    exchange.head(200, "Content-Type: video/mp4\r\nContent-Length: 100000\r\n");
    exchange.stall();
  };
  film->streamURL()->setRemoteURL(at("/slow"));
  playFilm(film, page);
  EXPECT_TRUE(comes([&] { return bool(webView()->layer()->contents()); })) << "the browser's first frame";
  auto screen = UIScreen::mainScreen();
  ScreenPicture picture(screen->stage(), 1);
  picture.update();
  for (int x : {300, 700}) EXPECT_EQ(picture.pixels().pixelColor(x, 250).name().toStdString(), "#000000");
  finger.tap({500, 746});
  EXPECT_EQ(slider()->value(), 0) << "the length of the film isn't known yet";
}

TEST_F(Player, ContinuesWhereItStoppedWhenTheNetworkReturns) {
  playFilm(film, page);
  EXPECT_TRUE(startsPlaying());
  run("film.currentTime = 10");
  watch(0.5);
  for (bool isMoved : {false, true}) {
    setNetwork(NotReachable);
    run("film.__defineGetter__('error', () => true)");
    watch(0.5);
    ASSERT_TRUE(player()) << "the player waits for the network";
    if (isMoved) {
      slider()->setValue(15);
      player()->moveFilm();
    }
    setNetwork(ReachableViaWWAN);
    EXPECT_TRUE(comes([&] { return !showsSpinner(); }));
    EXPECT_GE(time(), isMoved ? 15 : 10);
  }
}

TEST_F(Player, ContinuesWhereItStoppedAfterAServerError) {
  static std::atomic<int> failures;  // static, because the server outlives this function
  failures = 1;
  routes["/busy"] = [](auto& exchange) {
    failures-- > 0 ? exchange.answer(503, "")
                   : exchange.answerPart(streamOf(*filmNamed("moth-season"), "360p"), "Content-Type: video/mp4\r\n");
  };
  film->streamURL()->setRemoteURL(at("/busy"));
  playFilm(film, page);
  ASSERT_TRUE(comes([&] { return time() > 0; }));
  run("film.currentTime = 10");
  watch(0.5);
  failures = 2;
  run("film.__defineGetter__('error', () => true)");
  EXPECT_TRUE(comes([&] { return failures <= 0 && time() > 0; }));
  EXPECT_GE(time(), 10);
}

// A loop in the page simulates a browser that gets no processor time on a busy machine.
TEST_F(Player, DoesNotWaitForABusyBrowser) {
  playFilm(film, page);
  ASSERT_TRUE(startsPlaying());
  watch(1);
  bool isOver = false;
  auto loop = "for (const end = performance.now() + 2000; performance.now() < end;);";
  webView()->evaluateJavaScriptCompletion(loop, [&](auto&) { isOver = true; });
  clock.step(0.5);
  finger.tap(middle);
  finger.tap(play);
  EXPECT_FALSE(isOver);
  EXPECT_TRUE(clock.await([&] { return isOver; }));
  EXPECT_TRUE(comes([&] { return run("String(film.paused && film.currentTime > 9)")->boolValue(); }));
}

TEST_F(Player, KeepsTheScreenOnWhileTheFilmRuns) {
  auto isOn = [&] {
    clock.step(0.5);
    return UIApplication::sharedApplication()->idleTimerDisabled();
  };
  playFilm(film, page);
  ASSERT_TRUE(startsPlaying());
  clock.step(1);
  EXPECT_TRUE(isOn());
  for (bool plays : {false, true}) {
    finger.tap(play);
    EXPECT_EQ(isOn(), plays);
  }
  setNetwork(NotReachable);
  run("document.querySelector('video').src = '/gone'");
  EXPECT_TRUE(comes([&] { return !isOn(); })) << "the network may be missing for hours";
  setNetwork(ReachableViaWiFi);
  EXPECT_TRUE(comes([&] { return time() > 0; }));
  EXPECT_TRUE(isOn());
  finger.tapText("Done");
  clock.step(1);
  EXPECT_FALSE(isOn());
}

TEST_F(Player, PlaysFromTheCatalogueWhileTheFilmIsDownloaded) {
  auto part = bundle.write("part.mp4", "the beginning");
  film->streamURL()->setLocalURL(NSURL::fileURLWithPath(part));
  playFilm(film, page);
  clock.step(1);
  ASSERT_TRUE(player());
  EXPECT_FALSE(player()->playback()->URL()->isFileURL()) << "the local file isn't complete yet";
}

// The films' addresses are signed. The first one delivers a third of the film, and refuses the rest once it has
// expired.
class SignedFilms : public Player {
 protected:
  SignedFilms() {
    QWMappingManager::defaultManager()->loadContentOfFileNamed("QVDMappings");
    film->setStreamURL(make<QVDStreamUrlResource>());
  }
  ~SignedFilms() override {
    key = 0;
    isDelayed = false;
    QWMappingManager::defaultManager()->setTree(nullptr);
  }

  void answer(HTTPExchange& exchange) {
    auto isValid = [&] { return exchange.request.query == "key=" + std::to_string(key); };
    if (!isValid()) {
      ++refusals;
      return exchange.answer(403, "<Error>Expired</Error>",
                             "Content-Type: application/xml\r\nX-Content-Type-Options: nosniff\r\n");
    }
    while (isDelayed) std::this_thread::yield();
    if (key > 1) return exchange.answerPart(stream, "Content-Type: video/mp4\r\n");
    exchange.head(200, "Content-Type: video/mp4\r\nAccept-Ranges: bytes\r\nContent-Length: " +
                           std::to_string(stream.size()) + "\r\n");
    exchange.send(std::string_view(stream).substr(0, stream.size() / 3));
    while (isValid()) std::this_thread::yield();
    exchange.breakOff();
  }
  Ref<NSURL> signedAddress(int key) const { return url(films.address("/480p?key=" + std::to_string(key))); }
  // Opens a film with an address that the film's page has loaded earlier. The address is still valid, or has already
  // expired.
  void open(decltype(playFilm) play, bool isValid) {
    key = isValid ? 1 : 2;
    refusals = 0;
    film->streamURL()->setResolutionsUrls(dictionaryOf({{box(QVDMovieQuality480p), signedAddress(1)}}));
    film->setTrailer(signedAddress(1));
    play(film, page);
  }
  void expireWhilePaused() {
    ASSERT_TRUE(startsPlaying());
    clock.step(1);
    finger.tap(play);
    key = 2;
    finger.tap(middle);
  }

  std::string description(int key, bool isFree = true) {
    auto at = [&](const std::string& size) {
      auto url = films.address("/" + size + "?key=" + std::to_string(key));
      return "\"" + size + R"(":{"16/9":{"url":")" + url + "\"}}";
    };
    return R"({"slug":"moth-season","is_free":)" + std::string(isFree ? "true" : "false") + R"(,"mobile_versions":{)" +
           at("480p") + "," + at("720p") + R"(},"trailer":{)" + at("480p") + "}}";
  }
  void answerDescription(const std::string& text, int status = 200) {
    catalogue.answerInstead(
        "films/moth-season",
        [=](auto& exchange) { exchange.answer(status, text, "Content-Type: application/json\r\n"); }, 0);
  }
  size_t descriptionRequests() { return catalogue.asked("films/moth-season").size(); }

  const std::string stream = streamOf(*filmNamed("moth-season"), "360p");
  std::atomic<int> key{1}, refusals{0};
  std::atomic<bool> isDelayed{false};
  HTTPServer films{[this](auto& exchange) { answer(exchange); }};
};

TEST_F(SignedFilms, ContinueAtTheirNewAddress) {
  answerDescription(description(2));
  for (auto play : {playFilm, playTrailer})
    for (bool hasBegun : {false, true}) {
      auto requests = descriptionRequests();
      open(play, hasBegun);
      if (hasBegun) expireWhilePaused();
      EXPECT_TRUE(comes([&] { return !player() || run("String(film.readyState > 1 && !film.seeking)")->boolValue(); }));
      ASSERT_TRUE(player());
      EXPECT_EQ(time() > 9, hasBegun) << "the film continues at its position";
      EXPECT_EQ(run("String(film.paused)")->boolValue(), hasBegun);
      EXPECT_TRUE(equal(player()->playback()->URL(), signedAddress(2))) << "the quality in which the film started";
      EXPECT_EQ(descriptionRequests(), requests + 1);
      finger.tapText("Done");
      clock.step(1);
    }
}

TEST_F(SignedFilms, ContinueWhereTheSliderIsReleased) {
  answerDescription(description(2));
  open(playFilm, true);
  ASSERT_TRUE(startsPlaying());
  run("film.currentTime = 0; film.playbackRate = 0.1");  // otherwise the thumb would move on while the machine is busy
  watch(1);
  isDelayed = true;
  key = 2;
  finger.down({65, 746});  // the slider's thumb
  finger.glide({300, 746}, 0.2);
  EXPECT_TRUE(comes([&] { return equal(player()->playback()->URL(), signedAddress(2)); }));
  player()->playback()->webViewIsRefusedFilmWithStatus(webView(), 403);  // a late response to the previous page
  auto isLoading = [&] { return run("String(film.networkState == film.NETWORK_LOADING)")->boolValue(); };
  EXPECT_TRUE(comes([&] { return !player() || isLoading(); }));
  ASSERT_TRUE(player());
  run("film.addEventListener('loadedmetadata', () => showsFirstFrame = film.checkVisibility())");
  watch(0.5);
  finger.glide({700, 746}, 0.2);
  finger.up();
  isDelayed = false;
  EXPECT_TRUE(comes([&] { return run("String(film.readyState > 1 && !film.seeking)")->boolValue(); }));
  EXPECT_GT(time(), 12);
  EXPECT_TRUE(comes([&] { return run("String(film.checkVisibility())")->boolValue(); }));
  EXPECT_EQ(run("String(showsFirstFrame)")->utf8(), "false");
}

TEST_F(SignedFilms, CloseSoonIfTheCatalogueHasNoOtherAddress) {
  struct {
    std::string text;
    int status;
  } const answers[] = {{"{}", 404}, {description(3), 200}, {description(2, false), 200}};
  for (auto& [text, status] : answers) {
    SCOPED_TRACE(text);
    answerDescription(text, status);
    auto requests = descriptionRequests();
    open(playFilm, true);
    expireWhilePaused();
    EXPECT_TRUE(comes([&] { return !player(); }));
    EXPECT_LT(refusals, 20) << "the browser alone would retry for half a minute";
    EXPECT_EQ(descriptionRequests(), requests + 1);
    clock.step(1);
    finger.tapText("OK");
    clock.step(1);
    EXPECT_TRUE(window->isKeyWindow());
  }
}

TEST_F(SignedFilms, ContinueAtTheChosenPositionWhenTheCatalogueRecovers) {
  answerDescription(R"({"detail":"Busy"})", 503);
  auto requests = descriptionRequests();
  open(playFilm, true);
  expireWhilePaused();
  EXPECT_TRUE(comes([&] { return descriptionRequests() == requests + 2; }));
  EXPECT_TRUE(showsSpinner());
  finger.tap(play);
  finger.tap({200, 746});
  finger.tap(play);
  answerDescription(description(2));
  EXPECT_TRUE(comes([&] { return !showsSpinner(); }));
  EXPECT_TRUE(run("String(film.paused && film.currentTime > 2 && film.currentTime < 5)")->boolValue());
}

TEST_F(SignedFilms, CloseIfTheCatalogueDoesNotRecover) {
  answerDescription("", 503);
  auto requests = descriptionRequests();
  open(playFilm, true);
  expireWhilePaused();
  watch(100, 0.5);
  EXPECT_TRUE(comes([&] { return !player(); }));
  EXPECT_EQ(descriptionRequests(), requests + 5) << "after pauses of 5, 10, 20 and 40 seconds";
  clock.step(1);
  finger.tapText("OK");
  clock.step(1);
  EXPECT_TRUE(window->isKeyWindow());
}

TEST_F(SignedFilms, WaitForTheNetwork) {
  Gate failure;
  catalogue.answerInstead("films/moth-season", failure.answer("", 503), 0);
  open(playFilm, false);
  EXPECT_TRUE(comes([&] { return descriptionRequests() == 1; }));
  setNetwork(NotReachable);
  failure.open();
  EXPECT_TRUE(comes([&] { return !UIApplication::sharedApplication()->idleTimerDisabled(); }));
  ASSERT_TRUE(player());
  EXPECT_TRUE(showsSpinner());
  answerDescription(description(2));
  setNetwork(ReachableViaWiFi);
  EXPECT_TRUE(startsPlaying());
}

TEST_F(SignedFilms, CanBeClosedDuringARequest) {
  Gate details;
  catalogue.answerInstead("films/moth-season", details.answer(description(2)), 0);
  open(playFilm, false);
  Weak<QVDMoviePlayerController> released = player();
  EXPECT_TRUE(comes([&] { return descriptionRequests() == 1; }));
  clock.step(5);
  EXPECT_TRUE(showsSpinner());
  finger.tapText("Done");
  clock.step(1);
  details.open();
  clock.step(1);
  EXPECT_FALSE(released.get());
  EXPECT_TRUE(window->isKeyWindow()) << "no alert appears after the player is closed";
}

}  // namespace
