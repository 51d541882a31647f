// Manages the files of the library's films. Files outside the application's folders are never touched, even if a film's
// record names them.
#pragma once
#include <set>

#include "platform/Foundation/Web/NSURL.h"
#include "platform/Runtime/Values/Values.h"

class QVDMovie;
class QVDUrlResource;

struct LibraryFiles {
  static Ref<NSURL> newStreamFile();                         // with a unique name
  static Ref<NSURL> captionsFile(const String& identifier);  // a valid file name for any identifier

  using Paths = std::set<std::string>;

  // Removes streams and captions from the records of films that have left the list of downloaded films, and from
  // favourites that use the same files. Returns these files, which can then be deleted.
  static Paths forgetDownloads(const Array& removed, const Array& downloaded, const Array& favourites);

  // Files may have been deleted after the archive was written. Removes such files from the records of complete
  // downloads, and returns the films whose stream is missing.
  static Array forgetMissingFiles(const Array& films);

  // Deletes `files` and the files of the removed films, except those that a remaining film still uses. Also stops
  // copying the images of the removed films to this device.
  static void removeFiles(const Array& removed, std::initializer_list<Array> remaining, Paths files = {});

 private:
  static std::vector<Ref<QVDUrlResource>> resourcesOf(const Object& film);
  static void forEachFileURL(const Object& film, FunctionRef<void(const Object&)> use);
  static Paths filesOf(const Object& film);
  static void excludePathsUsedBy(const Array& films, Paths& files);
};
