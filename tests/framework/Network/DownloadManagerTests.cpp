/*
 * Downloads files from a local test server and checks what is left on disk after success, failure,
 * a lost connection or the end of the program. While a download is unfinished, its bytes are in a
 * file ending in .inprogress and its URL and length in one ending in .md. The Downloads fixture
 * sets up the server's route, turns the manager's notifications into text and lists the files. The
 * tests then compare these texts and the ranges that were requested.
 */
#include "framework/Classes/Network/QWDownloadManager.h"
#include "framework/Classes/Network/QWWebRequestManager.h"
#include "platform/Foundation/NSNotificationCenter.h"
#include "tests/Folder.h"
#include "tests/Log.h"
#include "tests/Packed.h"
#include "tests/Web.h"

namespace {

class Downloads : public WebTests {
 protected:
  Downloads() {
    routes["/film"] = [this](auto& e) {
      // Requests for the whole file are recorded too, as an empty text.
      ranges.push_back(e.request.header("range"));
      if (e.request.header("accept-encoding") != "identity")  // a compressed response would have an unknown length
        return e.answer(200, packed(film), "Content-Encoding: gzip\r\n");
      if (!isCut) return e.answerPart(film);
      // Announces 10 bytes but breaks off after 4, like a connection that gets lost.
      e.head(200, "Content-Length: 10\r\n"), e.send("0123"), e.breakOff();
    };
  }
  // Records a notification as "name file" or "name code".
  Object record(const char* notification, const char* key) {
    // Observes this manager only. The returned observer is kept by the fixture.
    return NSNotificationCenter::defaultCenter()->addObserverForNameObjectUsingBlock(
        notification, manager, [this, key](auto& n) {
          auto what = n->userInfo()[key];
          auto error = as<NSError>(what);
          auto text = error ? std::to_string(error->code()) : as<NSURL>(what)->path()->lastPathComponent()->utf8();
          reports += as<NSString>(n->userInfo()["name"])->utf8() + " " + text + " ";
        });
  }
  // Waits for the next report and takes it, which leaves reports empty. What was reported while
  // the request was being started is discarded, so a test that expects such a report reads reports
  // itself.
  std::string await(const Ref<QWWebRequest>& request) {
    EXPECT_TRUE(request);
    reports.clear();
    EXPECT_TRUE(clock.await([&] { return !reports.empty(); }));
    return std::exchange(reports, {});
  }
  // Lists the file, its unfinished part and its metadata, if they exist, such as ".inprogress:0123
  // .md: ". The content of the metadata is left out.
  std::string filesOf(const char* name) {
    std::string found;
    for (auto ending : {"", ".inprogress", ".md"})
      if (auto data = NSData::dataWithContentsOfFile(manager->filePathForName(std::string(name) + ending)))
        found += std::string(ending) + ":" + (ending == std::string(".md") ? "" : data->string()) + " ";
    return found;
  }

  Home home;
  Log log;
  std::string film = "0123456789", reports;
  std::vector<std::string> ranges;
  std::atomic<bool> isCut{false};
  // The observers below are registered for this manager, so it has to be declared before them.
  Ref<QWDownloadManager> manager = make<QWDownloadManager>();
  Object finished = record(QWDownloadManagerDownloadDidFinishNotification, "file");
  Object failed = record(QWDownloadManagerDownloadDidFailNotification, "error");
};

TEST_F(Downloads, StoreTheirFileAndDoNotStartTwice) {
  auto request = manager->downloadContentOfURLFileName(at("/film"), "alba.mp4");
  // While a download runs, a second one with the same name isn't started and gives null.
  EXPECT_FALSE(manager->downloadContentOfURLFileName(at("/film"), "alba.mp4"));
  EXPECT_EQ(manager->downloaderForName("alba.mp4"), request);
  EXPECT_EQ(await(request), "alba.mp4 alba.mp4 ");
  EXPECT_EQ(filesOf("alba.mp4"), ":0123456789 ");
  EXPECT_FALSE(manager->downloaderForName("alba.mp4"));
  EXPECT_TRUE(log.has("didReceiveResponse 200 <10 bytes>"));
  // Null again, but for another reason: the file is there already. The report comes during the
  // call, so await would lose it.
  EXPECT_FALSE(manager->downloadContentOfURLFileName(at("/film"), "alba.mp4"));
  EXPECT_EQ(reports, "alba.mp4 alba.mp4 ") << "an existing file is reported at once";
}

TEST_F(Downloads, ContinueAfterALostConnection) {
  isCut = true;
  // The code -1005 stands for a lost connection. Part and metadata are kept, as they are needed to
  // continue.
  EXPECT_EQ(await(manager->downloadContentOfURLFileName(at("/film"), "alba")), "alba -1005 ");
  EXPECT_EQ(filesOf("alba"), ".inprogress:0123 .md: ");
  // Two files that look like metadata but don't describe a download of their own name. Resuming
  // must ignore them, so there is one downloader afterwards, and must not delete them.
  home.write("Library/Caches/strange.md", "{\"url\": \"http://x/\", \"filename\": \"../other\"}");
  home.write("Library/Caches/notes.md", "# Notes");
  isCut = false;
  manager->resumeAllDownloads();
  EXPECT_EQ(manager->downloaders()->count(), 1u);
  EXPECT_EQ(await(manager->downloaderForName("alba")), "alba alba ");
  EXPECT_EQ(filesOf("alba"), ":0123456789 ");
  EXPECT_EQ(filesOf("notes"), ".md: ");
  // The second request asks just for what is missing after the first 4 bytes.
  EXPECT_EQ(ranges, (std::vector<std::string>{"", "bytes=4-"}));
}

TEST_F(Downloads, StartAgainIfTheFileHasChanged) {
  isCut = true;
  auto metadata = R"({"url": "%s", "filename": "alba", "length": "0"})";  // the first attempt got no response
  home.write("Library/Caches/alba.md", format(metadata, server.address("/film"))->utf8());
  await(manager->downloadContentOfURLFileName(at("/film"), "alba"));
  isCut = false;
  // The new film has 13 bytes, but the metadata says 10. Its rest doesn't fit the stored "0123",
  // so the whole file is loaded again.
  film = "a longer film";
  EXPECT_EQ(await(manager->downloadContentOfURLFileName(at("/film"), "alba")), "alba alba ");
  EXPECT_EQ(filesOf("alba"), ":a longer film ");

  isCut = true;
  await(manager->downloadContentOfURLFileName(at("/film"), "bello"));
  isCut = false;
  ranges.clear();
  // The part under this name came from another URL. It is dropped before asking, which the empty
  // range shows.
  await(manager->downloadContentOfURLFileName(at("/film?other"), "bello"));
  EXPECT_EQ(filesOf("bello"), ":a longer film ");
  EXPECT_EQ(ranges, (std::vector<std::string>{""}));

  // Without metadata it isn't known where a part came from, so it isn't used.
  home.write("Library/Caches/corto.inprogress", "from nobody knows where");
  await(manager->downloadContentOfURLFileName(at("/film"), "corto"));
  EXPECT_EQ(filesOf("corto"), ":a longer film ");
}

// Both versions have 10 bytes, so the length can't tell them apart and the ETag must. Otherwise
// the file would be "0123EFGHIJ", made of both.
TEST_F(Downloads, StartAgainIfOnlyTheVersionHasChanged) {
  std::string etag = "ETag: \"1\"\r\n";
  routes["/marked"] = [&](auto& e) {
    if (!isCut) return e.answerPart(film, etag);
    e.head(200, etag + "Content-Length: 10\r\n"), e.send("0123"), e.breakOff();
  };
  isCut = true;
  await(manager->downloadContentOfURLFileName(at("/marked"), "alba"));
  isCut = false;
  film = "ABCDEFGHIJ", etag = "ETag: \"2\"\r\n";
  await(manager->downloadContentOfURLFileName(at("/marked"), "alba"));
  EXPECT_EQ(filesOf("alba"), ":ABCDEFGHIJ ");
}

TEST_F(Downloads, AreResumedCorrectlyAfterTheProgramWasKilled) {
  // Describes the files that the killed program left, where null means that there is none, and
  // then the files and requests expected after resuming.
  struct Case {
    const char *when, *part, *complete, *metadata, *expectedFiles;
    std::vector<std::string> expectedRanges;
  };
  // The entry "inplace" is present from just before the finished part is moved to its final name.
  // With it, a missing part means that the move was done, so nothing is requested, even if the
  // file was deleted since. Without it, a missing part is loaded from the start. A part that is
  // complete but not moved asks for "bytes=10-", finds nothing missing and is kept.
  for (auto& [when, part, complete, metadata, expectedFiles, expectedRanges] :
       {Case{"before the length was known", "old!", nullptr, R"("length": "0")", ":0123456789 ", {""}},
        {"in the middle", "0123", nullptr, R"("length": "10")", ":0123456789 ", {"bytes=4-"}},
        {"before it was moved",
         "0123456789",
         nullptr,
         R"("length": "10", "inplace": "1")",
         ":0123456789 ",
         {"bytes=10-"}},
        {"once it was moved", nullptr, "0123456789", R"("length": "10", "inplace": "1")", ":0123456789 ", {}},
        {"once it was moved, and deleted since", nullptr, nullptr, R"("length": "10", "inplace": "1")", "", {}},
        {"with the caches emptied since", nullptr, nullptr, R"("length": "10")", ":0123456789 ", {""}}}) {
    ranges.clear();
    auto description = R"({"filename": "alba", "url": ")" + server.address("/film") + "\", " + metadata + "}";
    home.write("Library/Caches/alba.md", description);
    if (part) home.write("Library/Caches/alba.inprogress", part);
    if (complete) home.write("Library/Caches/alba", complete);
    manager->resumeAllDownloads();
    EXPECT_TRUE(clock.await([&] { return !manager->downloaders()->count(); })) << when;
    EXPECT_EQ(filesOf("alba"), expectedFiles) << when;
    EXPECT_EQ(ranges, expectedRanges) << when;
    // The next case must not find this file, as it would count as finished.
    unlink(home.at("Library/Caches/alba")->utf8().c_str());
  }
}

TEST_F(
    Downloads,
    StoreTheirMetadataWhileTheyRun) {  // the metadata must be stored at once, because the program may end at any time
  routes["/stall"] = [](auto& e) { e.head(200, "Content-Length: 10\r\n"), e.send("0123"), e.stall(); };
  // Reads the metadata from disk each time, as a restarted program would.
  auto storedValue = [&](const char* key) { return manager->readMetadataForName("alba")->valueForKey(key); };
  EXPECT_TRUE(manager->downloadContentOfURLFileName(at("/stall"), "alba"));
  EXPECT_TRUE(equal(storedValue("url"), at("/stall")->absoluteString()));
  // The length is known once the response has arrived, so it is stored later than the URL.
  EXPECT_TRUE(clock.await([&] { return equal(storedValue("length"), "10"); }));
  QWWebRequestManager::sharedManager()->cancelAllRequests();
  EXPECT_EQ(await(manager->downloadContentOfURLFileName(at("/film"), "alba")), "alba alba ")
      << "a cancelled download can be started again";
  EXPECT_EQ(filesOf("alba"), ":0123456789 ");
}

TEST_F(Downloads, LeaveNoFilesWhenTheyFailOrAreAborted) {
  // The code -1011 stands for a bad response of the server. There is nothing to continue, so no
  // files are kept.
  EXPECT_EQ(await(manager->downloadContentOfURLFileName(at("/none"), "alba")), "alba -1011 ");
  EXPECT_EQ(filesOf("alba"), "");
  routes["/stall"] = [](auto& e) { e.head(200, "Content-Length: 10\r\n"), e.send("0123"), e.stall(); };
  auto request = manager->downloadContentOfURLFileName(at("/stall"), "alba");
  // Waits until both files exist, so that aborting has something to delete.
  ASSERT_TRUE(clock.await([&] { return filesOf("alba") == ".inprogress:0123 .md: "; }));
  // Unlike a lost connection, this removes the part and the metadata, and does so before it
  // returns.
  manager->abortDownload(request);
  EXPECT_EQ(filesOf("alba"), "");
  EXPECT_EQ(manager->downloaders()->count(), 0u);
  // The name becomes that of a file in the caches, so it must be neither empty nor a path nor one
  // of the special folder names.
  for (auto name : {"", ".", "..", "../alba", "a/b"})
    EXPECT_FALSE(manager->downloadContentOfURLFileName(at("/film"), name)) << name;
}

}  // namespace
