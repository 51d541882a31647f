# Reads all headers and sources, whose names come in, and tells what the compiler doesn't:
#   - a file includes something of a floor or a room above its own, or the catalogue something of the system
#   - a library reaches the framework or the application, through whatever headers
#   - a type stands at file scope in a source, where another one of its name corrupts memory without a word
# From the ground up. What lies in one of these folders may include each other.
BEGIN {
  order = "platform/Runtime|platform/Foundation|platform/Graphics|platform/CoreAnimation|" \
    "platform/UIKit/Device|platform/UIKit/Views|platform/UIKit/Application|platform/UIKit/Gestures|" \
    "platform/UIKit/Scrolling|platform/UIKit/Controls|platform/UIKit/Text|platform/UIKit/Bars|" \
    "platform/UIKit/Controllers|platform/UIKit/Lists|platform/UIKit/Dialogs|platform/UIKit/WebPages|" \
    "platform/UIKit/Desktop|platform/UIKit|platform|" \
    "framework/Classes/Foundation|framework/Classes/Bindings|framework/Classes/Animation|framework/Classes/Mock|" \
    "framework/Classes/Mappings|framework/Classes/CoreData|framework/Classes/AdressBook|" \
    "framework/Classes/Location|framework/Classes/Media|framework/Classes/Network|framework/Classes/Styles|" \
    "framework/Classes/Layout|framework/Classes/UI|framework/Classes/Debugger|framework|" \
    "app/Classes/Framework|app/Classes/Catalogue|app/Classes/Records|app/Classes/Library|app/Classes/Account|" \
    "app/Classes/Films|app/Classes/Classes-iPad|app/Classes|app/Classes/Classes-iPhone|app"
  count = split(order, rooms, "|")
  for (i = 1; i <= count; ++i) levels[rooms[i]] = i
}
{ files[NR] = $0 }
END {
  for (n = 1; n <= NR; ++n) read(files[n])
  for (file in includes) checkLibraries(file)
  for (place in types) if (!(types[place] in declared)) tell(place, types[place] " stands at file scope; put it into an unnamed namespace")
  exit faults > 0
}

function tell(place, what) { print place ": " what; ++faults }
function levelOf(path) {
  while (!(path in levels) && path ~ /\//) sub(/\/[^\/]*$/, "", path)
  return path in levels ? levels[path] : count + 1
}

function read(file,   line, number, isHeader, isHidden) {
  isHeader = file ~ /\.h$/
  while ((getline line < file) > 0) {
    ++number
    if (line ~ /^#include/) include(file, number, line)
    else if (isHeader) { if (match(line, /(class|struct|enum) [A-Za-z_0-9]+/)) declare(substr(line, RSTART, RLENGTH)) }
    else if (line ~ /^namespace .*\{/) isHidden = 1
    else if (line ~ /^}  \/\/ namespace/) isHidden = 0
    else if (line ~ /^ *Q_OBJECT/) delete types[last]  # whose compiler reads no unnamed namespaces
    else if (!isHidden && line ~ /^(class|struct|union|enum) [A-Za-z_0-9 ]+(:[^:]|\{|$)/) define(file ":" number, line)
  }
  close(file)
}
function nameIn(text,   words) {
  sub(/^enum (class|struct) /, "enum ", text)
  split(text, words, /[ :{;]+/)
  return words[2]
}
function declare(text) { declared[nameIn(text)] }
function define(place, line) { types[last = place] = nameIn(line) }

function include(file, number, line,   what) {
  split(line, what, /["<>]/)
  includes[file] = includes[file] " " what[2]
  if (line !~ /"/) return
  if (levelOf(what[2]) > levelOf(file)) tell(file ":" number, "nothing here may know " what[2] ", which lies above it")
  if (file ~ /^catalogue\// && what[2] !~ /^catalogue\//) tell(file ":" number, "the catalogue stands apart from " what[2])
}
# Headers of the language have neither a dot nor a slash, those of the system a few names.
function isLibrary(header) {
  return header !~ /^[a-z_0-9]+$/ && header !~ /^(sys|net|netinet|arpa|linux)\// &&
         header !~ /^(unistd|fcntl|poll|signal|pthread|dlfcn|execinfo|cxxabi|strings)\.h$/ && !(header in includes) && header !~ /^(platform|framework|app|tests|benchmarks|catalogue)\//
}
function libraryIn(file,   all, count, i, found) {
  if (file in known) return known[file]
  known[file] = ""
  count = split(includes[file], all, " ")
  for (i = 1; i <= count && !found; ++i) found = isLibrary(all[i]) ? all[i] : libraryIn(all[i])
  return known[file] = found
}
function checkLibraries(file) {
  if (file ~ /^(framework|app)\// && libraryIn(file)) tell(file, "libraries stay in the platform; this one comes in: " libraryIn(file))
}
