/*
 * Drives an image loader against files on disk and against routes of a local web server. The
 * fixture installs a completion and an error block that turn each outcome into text in the shared
 * string of reports; its load function clears that string, starts the loader and waits until
 * something was added. Tests therefore set up a file or route first, call load, and compare the
 * returned text. Two tests replace the completion block to measure pictures or to start another
 * load from inside it.
 */
#include "framework/Classes/Network/QWImageLoader.h"
#include "platform/Graphics/UIGraphics.h"
#include "platform/Graphics/UIImage.h"
#include "platform/UIKit/Device/UIScreen.h"
#include "tests/Folder.h"
#include "tests/Log.h"
#include "tests/Web.h"

namespace {

using namespace std::string_literals;

// The scale of 1 makes a point one pixel, so the encoded picture has exactly the requested size.
// The bytes must be taken before the context ends, because the image comes from the current
// context.
std::string picture(CGSize size = {2, 2}) {
  UIGraphicsBeginImageContextWithOptions(size, true, 1);
  auto bytes = UIImagePNGRepresentation(UIGraphicsGetImageFromCurrentImageContext())->string();
  UIGraphicsEndImageContext();
  return bytes;
}

// A WebP image of 8 by 12 red pixels.
const std::string webp =
    "RIFF4\0\0\0WEBPVP8 (\0\0\0p\1\0\x9d\1*\b\0\f\0\2\xc0L%\xa0\2t\1@\0\0"
    "\xfe\xec\xbd\x88\xc2i'G\xff=3\xff`\x7f\xf2G\xc2\xc0\0"s;

class ImageLoaders : public WebTests {
 protected:
  ImageLoaders() {
    loader->setCompletionBlock([this](auto&, auto& image, bool cached) {
      // The scale is part of the report, so an image that does not have the scale of the screen
      // fails each comparison with "loaded; " or "cached; ".
      reports += std::string(cached ? "cached" : "loaded") +
                 (image->scale() == UIScreen::mainScreen()->scale() ? "; " : " at another scale; ");
    });
    loader->setErrorBlock([this](auto&, auto& error) {
      reports += format("%@ %ld; ", error->localizedDescription(), error->code())->utf8();
    });
  }
  std::string load(const Ref<NSURL>& url) {
    reports.clear();
    loader->loadImageWithContentOfURL(url);
    // Without a request the loader has already reported or has ignored the URL, so there is
    // nothing to wait for. An empty result that passes this check thus means that no request was
    // started.
    EXPECT_TRUE(!loader->request() || clock.await([&] { return !reports.empty(); }));
    return reports;
  }

  Ref<QWImageLoader> loader = make<QWImageLoader>();
  std::string reports;
};

TEST_F(ImageLoaders, ReadFilesImmediately) {
  Folder folder;
  Log log;
  EXPECT_EQ(load(NSURL::fileURLWithPath(folder.write("a.png", picture()))), "cached; ");
  // A file that exists but holds no picture calls neither block, unlike the missing file below.
  EXPECT_EQ(load(NSURL::fileURLWithPath(folder.write("b.png", "no picture"))), "");
  EXPECT_EQ(load(NSURL::fileURLWithPath(folder.at("none.png"))), "Could not find image file on disk 1; ");
  EXPECT_TRUE(log.has("none.png"));
  // The loader is destroyed while it is still calling this block, so after the call it may not
  // rely on its own members.
  loader->setErrorBlock([this](auto&&...) { loader = nullptr; });  // releases the last reference to the loader
  loader->loadImageWithContentOfURL(NSURL::fileURLWithPath(folder.at("none.png")));
  EXPECT_FALSE(loader);
}

TEST_F(ImageLoaders, LoadOneImageAtATimeFromTheWeb) {
  auto bytes = picture();
  routes["/a.png"] = [&](auto& e) { e.answer(200, bytes, "Content-Type: image/png\r\n"); };
  routes["/a.webp"] = [](auto& e) { e.answer(200, webp, "Content-Type: image/webp\r\n"); };
  routes["/text"] = [](auto& e) { e.answer(200, "x", "Content-Type: text/html\r\n"); };
  routes["/bytes"] = [&](auto& e) { e.answer(200, bytes, "Content-Type: application/octet-stream\r\n"); };
  routes["/untyped"] = [&](auto& e) { e.answer(200, bytes); };
  routes["/other"] = [](auto& e) { e.answer(200, "x", "Content-Type: application/octet-stream\r\n"); };
  routes["/slow"] = [](auto& e) { e.stall(); };
  EXPECT_EQ(load(at("/a.png")), "loaded; ");
  EXPECT_FALSE(loader->request());
  for (auto path : {"/a.webp", "/bytes", "/untyped"}) EXPECT_EQ(load(at(path)), "loaded; ") << path;
  // "/other" has the same type as "/bytes", which loads, so for untyped bytes the content decides.
  // "/text" fails with the same error.
  for (auto path : {"/text", "/other"}) EXPECT_EQ(load(at(path)), "Did not receive an image 0; ") << path;
  loader->loadImageWithContentOfURL(at("/slow"));
  // Keeps the request alive after the loader has dropped it for the next one, so that its
  // cancellation can be checked. The single "loaded; " shows that the slow request reports
  // nothing.
  Ref<QWWebRequest> slow = loader->request();
  EXPECT_EQ(load(at("/a.png")), "loaded; ");
  EXPECT_TRUE(slow->isCancelled());
  for (auto other : {"ftp://localhost/a.png", "HTTP://localhost/a.png"}) EXPECT_EQ(load(url(other)), "") << other;
}

// Views fade in images that were loaded, and show cached ones immediately.
TEST_F(ImageLoaders, DistinguishLoadedImagesFromCachedOnes) {
  auto bytes = picture();
  std::string type = "Content-Type: image/png\r\n";
  routes["/fresh"] = [&](auto& e) { e.answer(200, bytes, type + "Cache-Control: max-age=60\r\n"); };
  routes["/asked"] = [&](auto& e) {
    // The second load sends back the ETag and gets a 304 without a body, so the picture has to
    // come from the cache and must be reported as cached.
    bool isCached = !e.request.header("if-none-match").empty();
    e.answer(isCached ? 304 : 200, isCached ? "" : bytes, type + "ETag: \"1\"\r\n");
  };
  for (auto path : {"/fresh", "/asked"}) {
    EXPECT_EQ(load(at(path)), "loaded; ") << path;
    EXPECT_EQ(load(at(path)), "cached; ") << path;
  }
}

TEST_F(ImageLoaders, ReduceImagesToTheSizeOfTheScreen) {
  auto screen = UIScreen::mainScreen()->nativeBounds().size;  // in portrait orientation
  // Pairs of the sent and the expected size in pixels. The strip of 9 screen heights shrinks by
  // 2/3 to 6 heights, which is 2/3 * 6 = 4 screens of pixels; the strip of 2.5 screens stays as it
  // is.
  const std::pair<CGSize, CGSize> sizes[] = {
      {{2 * screen.width, 2 * screen.height}, screen},
      {{3 * screen.height, 3 * screen.width}, {screen.height, screen.width}},
      {{4 * screen.height, 2 * screen.width}, {2 * screen.height, screen.width}},      // the image fills a page
      {{screen.width, 2.5 * screen.height}, {screen.width, 2.5 * screen.height}},      // a long strip to scroll through
      {{screen.width, 9 * screen.height}, {screen.width * 2 / 3, 6 * screen.height}},  // would need too much memory
      {{20, 10}, {20, 10}}};
  CGSize loaded;
  // Replaces the block of the fixture, so it has to fill the reports itself, or load would go on
  // waiting. It asks the CGImage for its size because that is in pixels, whatever the scale.
  loader->setCompletionBlock([&](auto&, auto& image, bool) {
    loaded = {CGFloat(CGImageGetWidth(image->CGImage())), CGFloat(CGImageGetHeight(image->CGImage()))};
    reports = "loaded";
  });
  for (auto& [size, expected] : sizes) {
    routes["/a"] = [bytes = picture(size)](auto& e) { e.answer(200, bytes, "Content-Type: image/png\r\n"); };
    load(at("/a"));
    EXPECT_EQ(loaded, expected) << size.width << " x " << size.height;
  }
}

TEST_F(ImageLoaders, CanLoadTheNextImageInTheirCompletionBlock) {
  auto bytes = picture();
  for (auto path : {"/a", "/b"}) routes[path] = [&](auto& e) { e.answer(200, bytes, "Content-Type: image/png\r\n"); };
  int loaded = 0;
  loader->setCompletionBlock([&](auto& l, auto&, bool) {
    if (++loaded == 1) l->loadImageWithContentOfURL(at("/b"));
    // The finished request is gone before the block runs. In the first call the loader therefore
    // holds the request for "/b" that was just started, and in the second call it holds none.
    EXPECT_EQ(bool(l->request()), loaded == 1);
  });
  loader->loadImageWithContentOfURL(at("/a"));
  EXPECT_TRUE(clock.await([&] { return loaded == 2; }));
  // The block refers to local variables, while the loader lives as long as the fixture.
  loader->setCompletionBlock(nullptr);
}

}  // namespace
