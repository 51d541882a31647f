// The files that belong to the films of the library. Whatever a film claims, no file outside the application's folders
// is ever one of them.
#pragma once
#include <set>

#include "platform/Foundation/Web/NSURL.h"
#include "platform/Runtime/Values/Values.h"

class QVDMovie;
class QVDUrlResource;

struct LibraryFiles {
  static Ref<NSURL> newStreamFile();                         // a name that nothing has yet
  static Ref<NSURL> captionsFile(const String& identifier);  // however the film is called

  using Paths = std::set<std::string>;

  // Streams and captions belong to the list of downloaded films alone. The films that have left it forget theirs, and
  // so do the favourites that name them. Returns the files, to be deleted.
  static Paths forgetDownloads(const Array& gone, const Array& downloaded, const Array& favourites);

  // An archive may name files of complete downloads that were deleted after it was written. The films forget these.
  // Returns the films whose stream is missing.
  static Array forgetMissingFiles(const Array& films);

  // Deletes these files, and those of films that have gone, unless a film that remains has them too. Pictures that are
  // on their way don't come any more.
  static void removeFiles(const Array& gone, std::initializer_list<Array> remaining, Paths files = {});

 private:
  static std::vector<Ref<QVDUrlResource>> resourcesOf(const Object& film);
  static void forEachFileURL(const Object& film, Passing<void(const Object&)> use);
  static Paths filesOf(const Object& film);
  static void excludeFilesOf(const Array& films, Paths& files);
};
