#include "app/Classes/Library/LibraryFiles.h"

#include <algorithm>
#include <filesystem>

#include "app/Classes/Records/QVDMovie.h"
#include "framework/Classes/Foundation/Public/Helpers/Text/NSString+QWNSStringAdditions.h"
#include "framework/Classes/Foundation/Public/Runtime/NSObject+QWRuntime.h"
#include "platform/Foundation/Files/Digests.h"
#include "platform/Foundation/Files/NSFileManager.h"

namespace fs = std::filesystem;

static Ref<NSURL> fileURL(NSSearchPathDirectory directory, const String& name) {
  return NSURL::fileURLWithPath(NSSearchPathForDirectory(directory)->stringByAppendingPathComponent(name));
}
Ref<NSURL> LibraryFiles::newStreamFile() { return fileURL(NSDocumentDirectory, format("%@.mp4", stringWithNewUUID())); }

// Returns a valid file name for any identifier. Special characters are escaped, and very long names are replaced by a
// hash.
static String safeName(const String& identifier) {
  constexpr size_t longest = 200;
  auto name = addPercentEscapes(identifier, "", "/.~;:?")->utf8();
  if (name.size() <= longest) return name;
  std::string digits;
  for (auto byte : sha1(name)) digits += format("%02x", byte & 255)->utf8();
  return digits;
}
Ref<NSURL> LibraryFiles::captionsFile(const String& identifier) {
  return fileURL(NSCachesDirectory, format("%@.ttxt", safeName(identifier)));
}

static bool isInAppFolders(const fs::path& path) {
  for (auto directory : {NSDocumentDirectory, NSCachesDirectory}) {
    std::error_code ignored;
    auto inside = path.lexically_relative(fs::weakly_canonical(NSSearchPathForDirectory(directory)->utf8(), ignored));
    if (!inside.empty() && *inside.begin() != ".." && *inside.begin() != ".") return true;
  }
  return false;
}
// Returns the path of a file URL, or an empty string if the file is outside the application's folders.
static std::string pathOf(const Object& address) {
  auto url = as<NSURL>(address);
  std::error_code impossible;
  auto path = url && url->isFileURL() && url->path() ? fs::weakly_canonical(url->path()->utf8(), impossible) : "";
  return !impossible && isInAppFolders(path) ? path : "";
}
static void addPath(const Object& address, LibraryFiles::Paths& paths) {
  if (auto path = pathOf(address); !path.empty()) paths.insert(path);
}
std::vector<Ref<QVDUrlResource>> LibraryFiles::resourcesOf(const Object& film) {
  std::vector<Ref<QVDUrlResource>> resources;
  for (auto& property : allPropertyDescriptors(film))
    if (isClassKindOfClass(property->type(), &QVDUrlResource::theClass()))
      if (auto resource = as<QVDUrlResource>(film->valueForKey(property->name()))) resources.push_back(resource);
  return resources;
}
void LibraryFiles::forEachFileURL(const Object& film, FunctionRef<void(const Object&)> use) {
  for (auto& resource : LibraryFiles::resourcesOf(film)) use(resource->localURL());
  if (auto movie = as<QVDMovie>(film); movie && movie->captionsURLs())
    for (auto& captions : movie->captionsURLs()) use(captions.value);
}
LibraryFiles::Paths LibraryFiles::filesOf(const Object& film) {
  Paths paths;
  forEachFileURL(film, [&](auto& address) { addPath(address, paths); });
  return paths;
}

// ---- removed films

// Removes the files that `films` still use from `files`. Resolving a path is slow, so this is only done for URLs whose
// file name occurs in `files`.
void LibraryFiles::excludePathsUsedBy(const Array& films, Paths& files) {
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
  if (auto stream = movie->streamURL()) addPath(stream->localURL(), paths);
  if (auto captions = movie->captionsURLs())
    for (auto& each : captions) addPath(each.value, paths);
  if (movie->identifier()) addPath(LibraryFiles::captionsFile(movie->identifier()), paths);
}
static void removeFilesFromRecord(const Ref<QVDMovie>& movie, const LibraryFiles::Paths& paths) {
  if (auto stream = movie->streamURL(); stream && paths.contains(pathOf(stream->localURL()))) {
    stream->forgetDownload();
    movie->setDownloadedDate(nullptr);
  }
  auto captions = movie->captionsURLs();
  if (!captions) return;
  auto remaining = make<NSMutableDictionary>();
  for (auto& [language, url, hash] : captions)
    if (!paths.contains(pathOf(url))) remaining->setObjectForKey(url, language);
  if (remaining->count() < captions->count()) movie->setCaptionsURLs(remaining);
}
LibraryFiles::Paths LibraryFiles::forgetDownloads(const Array& removed, const Array& downloaded,
                                                  const Array& favourites) {
  Paths files;
  for (auto& film : *removed)
    if (auto movie = as<QVDMovie>(film)) addDownload(movie, files);
  excludePathsUsedBy(downloaded, files);
  for (auto& films : {removed, favourites})
    for (auto& film : *films)
      if (auto movie = as<QVDMovie>(film)) removeFilesFromRecord(movie, files);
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
    removeFilesFromRecord(movie, missing);
    if (!movie->downloadedDate()) withoutStream->addObject(movie);
  }
  return withoutStream;
}

void LibraryFiles::removeFiles(const Array& removed, std::initializer_list<Array> remaining, Paths files) {
  auto remains = [&](const Object& film) {
    return std::any_of(remaining.begin(), remaining.end(),
                       [&](auto& films) { return films->indexOfObjectIdenticalTo(film) != NSNotFound; });
  };
  for (auto& film : *removed) {
    for (auto& resource : resourcesOf(film))
      if (auto picture = as<QVDImageResource>(resource); picture && !remains(film)) picture->stopCopying();
    files.merge(filesOf(film));
    if (auto movie = as<QVDMovie>(film); movie && movie->identifier())
      addPath(captionsFile(movie->identifier()), files);
  }
  for (auto& films : remaining) excludePathsUsedBy(films, files);
  for (auto& path : files) NSFileManager::defaultManager()->removeItemAtPath(path);
}
