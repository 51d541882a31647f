#include "app/Classes/Library/LibraryFiles.h"

#include <algorithm>
#include <filesystem>

#include "app/Classes/Records/QVDMovie.h"
#include "framework/Classes/Foundation/Public/Helpers/Text/NSString+QWNSStringAdditions.h"
#include "framework/Classes/Foundation/Public/Runtime/NSObject+QWRuntime.h"
#include "platform/Foundation/Files/Digests.h"
#include "platform/Foundation/Files/NSFileManager.h"

namespace fs = std::filesystem;

static Ref<NSURL> file(NSSearchPathDirectory directory, const String& name) {
  return NSURL::fileURLWithPath(NSSearchPathForDirectory(directory)->stringByAppendingPathComponent(name));
}
Ref<NSURL> LibraryFiles::newStreamFile() { return file(NSDocumentDirectory, format("%@.mp4", stringWithNewUUID())); }

// An identifier may hold anything. Plain ones name their files themselves.
static String safeName(const String& identifier) {
  constexpr size_t longest = 200;
  auto name = addPercentEscapes(identifier, "", "/.~;:?")->utf8();
  if (name.size() <= longest) return name;
  std::string digits;
  for (auto byte : sha1(name)) digits += format("%02x", byte & 255)->utf8();
  return digits;
}
Ref<NSURL> LibraryFiles::captionsFile(const String& identifier) {
  return file(NSCachesDirectory, format("%@.ttxt", safeName(identifier)));
}

static bool isOurs(const fs::path& path) {
  for (auto directory : {NSDocumentDirectory, NSCachesDirectory}) {
    std::error_code ignored;
    auto inside = path.lexically_relative(fs::weakly_canonical(NSSearchPathForDirectory(directory)->utf8(), ignored));
    if (!inside.empty() && *inside.begin() != ".." && *inside.begin() != ".") return true;
  }
  return false;
}
// The file of an address, if it is one of ours.
static std::string pathOf(const Object& address) {
  auto url = as<NSURL>(address);
  std::error_code impossible;
  auto path = url && url->isFileURL() && url->path() ? fs::weakly_canonical(url->path()->utf8(), impossible) : "";
  return !impossible && isOurs(path) ? path : "";
}
static void add(const Object& address, LibraryFiles::Paths& paths) {
  if (auto path = pathOf(address); !path.empty()) paths.insert(path);
}
std::vector<Ref<QVDUrlResource>> LibraryFiles::resourcesOf(const Object& film) {
  std::vector<Ref<QVDUrlResource>> all;
  for (auto& property : allPropertyDescriptors(film))
    if (isClassKindOfClass(property->type(), &QVDUrlResource::theClass()))
      if (auto resource = as<QVDUrlResource>(film->valueForKey(property->name()))) all.push_back(resource);
  return all;
}
void LibraryFiles::forEachFileURL(const Object& film, Passing<void(const Object&)> use) {
  for (auto& resource : LibraryFiles::resourcesOf(film)) use(resource->localURL());
  if (auto movie = as<QVDMovie>(film); movie && movie->captionsURLs())
    for (auto& captions : movie->captionsURLs()) use(captions.value);
}
LibraryFiles::Paths LibraryFiles::filesOf(const Object& film) {
  Paths paths;
  forEachFileURL(film, [&](auto& address) { add(address, paths); });
  return paths;
}

// ---- films that leave

// Takes out what these films still need. To look up where each of their addresses leads would take ten times as long as
// all the rest: only those with the name of such a file can be it.
void LibraryFiles::excludeFilesOf(const Array& films, Paths& files) {
  std::set<std::string> names;
  for (auto& path : files) names.insert(fs::path(path).filename());
  for (size_t i = 0; i < films->count() && !files.empty(); ++i)
    forEachFileURL(films[i], [&](auto& address) {
      auto url = as<NSURL>(address);
      auto path = url && url->isFileURL() ? url->path() : nullptr;
      if (path && names.contains(fs::path(path->utf8()).filename())) files.erase(pathOf(address));
    });
}

static void addDownload(const Ref<QVDMovie>& movie, LibraryFiles::Paths& paths) {
  if (auto stream = movie->streamURL()) add(stream->localURL(), paths);
  if (auto captions = movie->captionsURLs())
    for (auto& each : captions) add(each.value, paths);
  if (movie->identifier()) add(LibraryFiles::captionsFile(movie->identifier()), paths);
}
static void forget(const Ref<QVDMovie>& movie, const LibraryFiles::Paths& paths) {
  if (auto stream = movie->streamURL(); stream && paths.contains(pathOf(stream->localURL()))) {
    stream->forgetDownload();
    movie->setDownloadedDate(nullptr);
  }
  auto captions = movie->captionsURLs();
  if (!captions) return;
  auto left = make<NSMutableDictionary>();
  for (auto& [language, url, hash] : captions)
    if (!paths.contains(pathOf(url))) left->setObjectForKey(url, language);
  if (left->count() < captions->count()) movie->setCaptionsURLs(left);
}
LibraryFiles::Paths LibraryFiles::forgetDownloads(const Array& gone, const Array& downloaded, const Array& favourites) {
  Paths files;
  for (auto& film : *gone)
    if (auto movie = as<QVDMovie>(film)) addDownload(movie, files);
  excludeFilesOf(downloaded, files);  // one of the same name, say
  for (auto& films : {gone, favourites})
    for (auto& film : *films)
      if (auto movie = as<QVDMovie>(film)) forget(movie, files);
  return files;
}
Array LibraryFiles::forgetMissingFiles(const Array& films) {
  auto withoutStream = make<NSMutableArray>();
  for (auto& film : *films) {
    auto movie = as<QVDMovie>(film);
    if (!movie || !movie->downloadedDate()) continue;
    Paths missing;
    addDownload(movie, missing);
    std::erase_if(missing, [](auto& path) { return NSFileManager::defaultManager()->fileExistsAtPath(path); });
    forget(movie, missing);
    if (!movie->downloadedDate()) withoutStream->addObject(movie);
  }
  return withoutStream;
}

void LibraryFiles::removeFiles(const Array& gone, std::initializer_list<Array> remaining, Paths files) {
  auto remains = [&](const Object& film) {
    return std::any_of(remaining.begin(), remaining.end(),
                       [&](auto& films) { return films->indexOfObjectIdenticalTo(film) != NSNotFound; });
  };
  for (auto& film : *gone) {
    for (auto& resource : resourcesOf(film))
      if (auto picture = as<QVDImageResource>(resource); picture && !remains(film)) picture->stopCopying();
    files.merge(filesOf(film));
    if (auto movie = as<QVDMovie>(film); movie && movie->identifier()) add(captionsFile(movie->identifier()), files);
  }
  for (auto& films : remaining) excludeFilesOf(films, files);
  for (auto& path : files) NSFileManager::defaultManager()->removeItemAtPath(path);
}
