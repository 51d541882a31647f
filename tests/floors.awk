# Reads the headers and sources whose names are in the input, and reports mistakes that the compiler doesn't find:
#   - a file includes a header of a higher folder (see `order`), or the catalogue includes a header that isn't its own
#   - the framework or the application includes a library, directly or through other headers
#   - a type in a source isn't in an unnamed namespace: a type of the same name in another source would corrupt memory

# The folders from the lowest to the highest. Files in the same folder may include each other.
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
  count = split(order, folders, "|")
  for (i = 1; i <= count; ++i) levels[folders[i]] = i
}
{ files[NR] = $0 }
END {
  for (n = 1; n <= NR; ++n) read(files[n])
  for (file in includes) checkLibraries(file)
  for (location in types) if (!(types[location] in declared)) report(location, types[location] " is at file scope; put it into an unnamed namespace")
  exit faults > 0
}

function report(location, message) { print location ": " message; ++faults }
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
    else if (line ~ /^ *Q_OBJECT/) delete types[last]  # Qt's moc can't read unnamed namespaces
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
function define(location, line) { types[last = location] = nameIn(line) }

function include(file, number, line,   parts) {
  split(line, parts, /["<>]/)
  includes[file] = includes[file] " " parts[2]
  if (line !~ /"/) return
  if (levelOf(parts[2]) > levelOf(file)) report(file ":" number, "must not include " parts[2] ", which is in a higher folder")
  if (file ~ /^catalogue\// && parts[2] !~ /^catalogue\//) report(file ":" number, "the catalogue must not include " parts[2])
}
# Headers of the C++ standard library have no dot or slash in their names. Those of the system are listed here.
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
  if (file ~ /^(framework|app)\// && libraryIn(file)) report(file, "only the platform may include libraries, but this file includes " libraryIn(file))
}
