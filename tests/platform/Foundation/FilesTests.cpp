/*
 * Runs the file, home directory and user defaults classes against the real file system. Tests that
 * write work inside a Folder or a Home, which must exist before the first path is asked for.
 * Results are read back through NSData, file status or a second NSUserDefaults on the same path,
 * so that the stored file is checked and not an object's memory. Tests that need a process to end,
 * or a second one to run, do so in the child processes of EXPECT_EXIT.
 */
#include <gtest/gtest.h>
#include <pwd.h>
#include <sys/stat.h>

#include <cmath>

#include "platform/Foundation/Files/NSFileHandle.h"
#include "platform/Foundation/Files/NSOutputStream.h"
#include "platform/Foundation/Files/NSUserDefaults.h"
#include "platform/Foundation/Time/NSDate.h"
#include "tests/Environment.h"
#include "tests/Folder.h"
#include "tests/Log.h"

namespace {

TEST(Files, AreReplacedAtomically) {
  Folder folder;
  auto file = folder.write("a/b.txt", "old");
  // Gives the old file a mode that new files don't usually get, so that the check below shows
  // whether the replacement takes over the permissions.
  chmod(file->utf8().c_str(), 0600);
  EXPECT_TRUE(make<NSData>("new")->writeToFileAtomically(file));
  EXPECT_EQ(NSData::dataWithContentsOfFile(file)->string(), "new");
  struct stat status;
  // If `stat` fails, the value is 0, which differs from 0600, so a missing file fails the test
  // too.
  EXPECT_EQ(stat(file->utf8().c_str(), &status) ? 0 : status.st_mode & 0777, 0600u);
  // A temporary file left behind by the replacement would appear in this list.
  EXPECT_EQ(NSFileManager::defaultManager()->contentsOfDirectoryAtPath(folder.at("a"))->description()->utf8(),
            "(b.txt)");
}

TEST(Files, ThatCannotBeReadOrWrittenReturnAnError) {
  Folder folder;
  Ref<NSError> error;
  EXPECT_FALSE(NSData::dataWithContentsOfFile(folder.at("none"), &error));
  EXPECT_EQ(error->code(), ENOENT);
  EXPECT_TRUE(error->localizedDescription()->hasSuffix("none: No such file or directory"));
  // A folder can be opened for reading, but not read, so this error comes from a later step than
  // ENOENT above.
  EXPECT_FALSE(NSData::dataWithContentsOfFile(folder.path, &error));
  EXPECT_EQ(error->code(), EISDIR);
  EXPECT_FALSE(make<NSData>("x")->writeToFileAtomically(folder.at("none/file"), &error));
  EXPECT_EQ(error->code(), ENOENT);
  auto file = folder.write("file", "x");
  // A copy that emptied or removed its target first would destroy the source here, as both are the
  // same file.
  EXPECT_FALSE(NSFileManager::defaultManager()->copyItemAtPathToPath(file, file, &error));
  EXPECT_EQ(NSData::dataWithContentsOfFile(file)->string(), "x");
}

TEST(Files, AreStoredInTheApplicationsHome) {
  Home home;
  auto file = NSSearchPathForDirectory(NSCachesDirectory)->stringByAppendingPathComponent("a");
  EXPECT_TRUE(file->hasPrefix(home.path));
  // A missing file has size 0, so the size can't tell it from an empty one.
  EXPECT_EQ(NSFileManager::defaultManager()->fileSizeAtPath(file), 0u);
  EXPECT_TRUE(make<NSData>("four")->writeToFileAtomically(file));
  EXPECT_EQ(NSFileManager::defaultManager()->fileSizeAtPath(file), 4u);
  EXPECT_NE(NSSearchPathForDirectory(NSDocumentDirectory)->utf8(), file->stringByDeletingLastPathComponent()->utf8());
}

TEST(Files, AreStoredInTheUsersHomeWithoutEnvironmentVariables) {
  EnvironmentVariable data("XDG_DATA_HOME"), home("HOME");
  // Without the variables, the expected folder comes from the user's entry in the password
  // database.
  EXPECT_TRUE(NSHomeDirectory()->hasPrefix(std::string(getpwuid(getuid())->pw_dir) + "/.local/share/"));
}

TEST(FilesDeathTest, AreStoredInASeparateHomeForEachRunningProcess) {
  Folder folder;
  // /dev/null isn't a directory, so no folder can be created below it, whatever the user's rights.
  auto firstHome = folder.at("home"), secondHome = folder.at("home-2"), unwritableHome = String("/dev/null/home");
  auto reserves = [](const String& home) {
    reserveHomeDirectory();
    return equal(NSHomeDirectory(), home);
  };
  // The existing folder has mode 0755, so the permission check below also proves that reserving it
  // tightens the mode to 0700.
  mkdir(firstHome->utf8().c_str(), 0755);  // as earlier versions did
  setHomeDirectory(firstHome);
  EXPECT_TRUE(reserves(firstHome));
  // The child runs while this process holds the first home, so it must get "home-2". The second
  // round gets it again only if the end of the first child released it. `_exit` skips exit
  // handlers, so the release can't depend on them.
  for (int i = 0; i < 2; ++i)
    EXPECT_EXIT(_exit(reserves(secondHome) ? 0 : 1), testing::ExitedWithCode(0), "") << "must be free again";
  // A process that reserves again keeps the home it already holds and doesn't move on to the next
  // one.
  EXPECT_TRUE(reserves(firstHome));
  for (auto& home : {firstHome, secondHome})
    EXPECT_EQ(std::filesystem::status(home->utf8()).permissions(), std::filesystem::perms::owner_all)
        << "other users must not read or lock it";
  setHomeDirectory(unwritableHome);
  EXPECT_TRUE(reserves(unwritableHome)) << "even if nothing can be written there";
  // The home directory is set for the whole process, so it is reset for the tests that follow.
  setHomeDirectory(nullptr);
}

TEST(Files, OfUnknownSizeAreReadToTheirEnd) {
  // Files in /proc report a size of 0, so a reader that trusts the size would return nothing. More
  // than 4096 bytes are expected, to show that reading goes on after a first block of that size.
  auto maps = NSData::dataWithContentsOfFile("/proc/self/maps");
  EXPECT_GT(maps->length(), 4096u);
  EXPECT_EQ(maps->string().back(), '\n');
}

TEST(Data, IsTextOnlyWhenItIsUtf8) {
  EXPECT_TRUE(equal(make<NSData>("é")->text(), "é"));
  // 0xC3 begins a sequence of two bytes, and "(" can't continue it. The result is null, not a text
  // with a replacement character.
  EXPECT_FALSE(make<NSData>("\xC3(")->text());
}

TEST(UserDefaults, KeepTheirValuesUntilTheNextStart) {
  Home home;
  // The integers are the lowest signed and the highest unsigned 64-bit values: no single 64-bit
  // integer type holds both, and a double would round the second.
  Object values = dictionaryOf({{"name", "<é>\r\n\x01"},
                                {"count", box(INT64_MIN)},
                                {"most", box(UINT64_MAX)},
                                {"day", make<NSDate>(1427889600.0)},
                                {"moment", make<NSDate>(-1.25)},
                                {"typing error", make<NSDate>(574'483'104'000.0)},  // the year 20155
                                {"before Christ", make<NSDate>(-63e9)},
                                {"never", make<NSDate>(HUGE_VAL)},
                                {"on", box(true)},
                                {"price", box(0.1)},
                                {"all", arrayOf(1, make<NSData>(std::string("\0\xFF", 2)))}});
  NSUserDefaults::standardUserDefaults()->setObjectForKey(values, "values");
  EXPECT_TRUE(NSUserDefaults::standardUserDefaults()->synchronize());
  // A second object reads the file afresh, as the next start of the program would.
  auto restarted = make<NSUserDefaults>(home.at("Preferences.plist"));
  auto read = as<NSDictionary>(restarted->objectForKey("values"));
  // XML can't express the character U+0001, so it is replaced. The "\r" must be written as a
  // reference, since XML readers turn a plain "\r\n" into "\n".
  EXPECT_TRUE(equal(read["name"], "<é>\r\n\uFFFD"));
  for (auto key : {"count", "most", "day", "typing error", "before Christ", "never", "on", "price", "all"})
    EXPECT_TRUE(equal(read[key], values->valueForKey(key))) << key;
  // Checks the kind of number too, as comparing values needn't tell true from 1.
  EXPECT_TRUE(as<NSNumber>(read["on"])->isBool());
  // Fractions are rounded down, not towards zero: -1.25 is 23:59:58.75 on the last day of 1969,
  // and without its fraction 23:59:58, which is -2.
  EXPECT_TRUE(equal(read["moment"], make<NSDate>(-2.0)))
      << "dates must be written in whole seconds, which every reader accepts";
  auto withFractions =
      home.write("older.plist", "<plist><dict><key>moment</key><date>1969-12-31T23:59:58.750Z</date></dict></plist>");
  EXPECT_TRUE(equal(make<NSUserDefaults>(withFractions)->objectForKey("moment"), make<NSDate>(-1.25)));
}

TEST(UserDefaults, LoseOnlyUnreadableValues) {
  Home home;
  Log log;
  // The damage is limited to the smallest value: the unreadable date removes key "a", while the
  // unknown element only disappears from the list of "b".
  auto file = home.write("a.plist",
                         "<plist><dict><key>a</key><date>20155-03-07T00:00:00Z</date><key>b</key>"
                         "<array><thing/><string>c</string></array></dict></plist>");
  auto defaults = make<NSUserDefaults>(file);
  EXPECT_TRUE(equal(defaults->dictionaryRepresentation(), dictionaryOf({{"b", arrayOf("c")}})));
  EXPECT_TRUE(log.has("A <date> in a property list") && log.has("A <thing> in a property list"));
}

TEST(UserDefaultsDeathTest, AreSavedHoweverTheProgramEnds) {
  Home home;
  auto saveAndEnd = [](void (*end)(int), const char* key) {
    // This reference is never destroyed, so the defaults live until the process has ended, and
    // saving can't rely on their release.
    static auto& defaults = *new auto(NSUserDefaults::standardUserDefaults());
    defaults->setObjectForKey("last", key);
    end(0);
  };
  EXPECT_EXIT(saveAndEnd(exit, "usual"), testing::ExitedWithCode(0), "");
  // `quick_exit` doesn't run the handlers registered for `exit`, so saving needs one for each way.
  // Both children write the same file, and the second must keep the value of the first.
  EXPECT_EXIT(saveAndEnd(std::quick_exit, "quick"), testing::ExitedWithCode(0), "");
  auto stored = make<NSUserDefaults>(home.at("Preferences.plist"));
  for (auto key : {"usual", "quick"}) EXPECT_TRUE(equal(stored->stringForKey(key), "last")) << key;
}

TEST(UserDefaults, AreReadableOnlyByTheirUser) {
  Home home;
  NSUserDefaults::standardUserDefaults()->setObjectForKey("secret", "token");
  NSUserDefaults::standardUserDefaults()->synchronize();
  EXPECT_EQ(std::filesystem::status(home.at("Preferences.plist")->utf8()).permissions(), std::filesystem::perms(0600));
}

TEST(UserDefaults, RejectUnsupportedValues) {
  Home home;
  Log log;
  auto defaults = NSUserDefaults::standardUserDefaults();
  defaults->setObjectForKey("kept", "key");
  // A set has no form in a property list. It is refused when it is set, not when it is saved, and
  // the earlier value stays.
  defaults->setObjectForKey(make<NSSet>(), "key");
  EXPECT_TRUE(log.has("can't store the NSSet for key"));
  EXPECT_TRUE(equal(defaults->stringForKey("key"), "kept"));

  auto list = make<NSMutableArray>();
  defaults->setObjectForKey(list, "list");
  list->addObject(make<NSSet>());  // changing the original list afterwards has no effect
  // Would fail if the defaults held the caller's list instead of a copy, because that list now
  // contains a set.
  EXPECT_TRUE(defaults->synchronize());
}

TEST(UserDefaults, KeepADamagedFileBesideTheNewOne) {
  Home home;
  // The text ends inside a string, so the file can't be parsed as a whole.
  auto file = home.write("Preferences.plist", "<plist><dict><key>a</key><string>precious");
  {
    Log log;
    NSUserDefaults::standardUserDefaults()->setObjectForKey("b", "b");
    EXPECT_TRUE(log.has("Preferences.plist can't be read: line 1"));
  }
  // Reading leaves the damaged file in place. Only the next save moves it aside, before the new
  // file takes its name.
  EXPECT_TRUE(NSData::dataWithContentsOfFile(file)->text()->containsString("precious"));
  NSUserDefaults::standardUserDefaults()->synchronize();
  EXPECT_FALSE(NSData::dataWithContentsOfFile(file)->text()->containsString("precious"));
  EXPECT_TRUE(NSData::dataWithContentsOfFile(home.at("Preferences.plist.damaged"))->text()->containsString("precious"));
}

TEST(UserDefaults, ReadTheirFileLaterIfItCannotBeOpened) {
  Folder folder;
  Log log;
  auto path = folder.at("settings.plist");
  auto stored = make<NSUserDefaults>(path);
  for (auto key : {"kept", "changed", "removed"}) stored->setObjectForKey("old", key);
  stored->synchronize();
  Ref<NSUserDefaults> defaults;
  {
    // While no file can be opened, changes are held in memory and `synchronize` must fail. Writing
    // without having read the file would lose "kept".
    NoFreeHandles none;
    defaults = make<NSUserDefaults>(path);
    defaults->setObjectForKey("new", "changed");
    defaults->removeObjectForKey("removed");
    EXPECT_TRUE(equal(defaults->stringForKey("changed"), "new"));
    EXPECT_FALSE(defaults->synchronize());
  }
  // The file is now read late and the pending changes are applied to it: "kept" stays "old",
  // "changed" becomes "new", and the removal is remembered as well.
  EXPECT_TRUE(defaults->synchronize());
  EXPECT_TRUE(equal(make<NSUserDefaults>(path)->dictionaryRepresentation(),
                    dictionaryOf({{"kept", "old"}, {"changed", "new"}})));
}

TEST(Files, CanBeWrittenInPieces) {
  Folder folder;
  Ref<NSError> error;
  EXPECT_FALSE(NSFileHandle::fileHandleForWritingAtPath(folder.at("missing"), &error));
  EXPECT_TRUE(error);
  auto stream = NSOutputStream::outputStreamToFileAtPathAppend(folder.write("film", "one "), true);
  ASSERT_TRUE(stream->open());
  EXPECT_TRUE(stream->writeData(make<NSData>(std::string("two"))));
  auto handle = NSFileHandle::fileHandleForWritingAtPath(folder.at("film"));
  // The handle sees the 4 bytes of "one " and the 3 of "two" although the stream is still open, so
  // the stream mustn't hold back what it was given.
  EXPECT_EQ(handle->seekToEndOfFile(), 7u);
  // Truncating also moves the position to 4: the 5 bytes of "three" then end at 9.
  EXPECT_TRUE(handle->truncateFileAtOffset(4));
  EXPECT_TRUE(handle->writeData(make<NSData>(std::string("three"))));
  EXPECT_EQ(handle->offsetInFile(), 9u);
  EXPECT_EQ(NSData::dataWithContentsOfFile(folder.at("film"))->string(), "one three");

  // /dev/full can be opened, but each write to it fails for lack of space.
  auto full = NSOutputStream::outputStreamToFileAtPathAppend("/dev/full", true);
  EXPECT_TRUE(full->open());
  EXPECT_FALSE(full->writeData(make<NSData>(std::string("x"))));
  EXPECT_EQ(full->streamError()->code(), ENOSPC);
}

}  // namespace
