# Reads all headers and sources, whose names come in, and tells what the compiler doesn't:
#   - a floor includes something that lies above it, or the catalogue something of the system
#   - a library reaches the framework or the application, through whatever headers
#   - a type stands at file scope in a source, where another one of its name corrupts memory without a word
BEGIN {
  split("Runtime Foundation Graphics CoreAnimation UIKit", platform)
  for (i in platform) levels["platform/" platform[i]] = i + 0
  levels["platform"] = 6; levels["framework"] = 7; levels["app"] = 8
}
{ files[NR] = $0 }
END {
  for (n = 1; n <= NR; ++n) read(files[n])
  for (file in includes) checkLibraries(file)
  for (place in types) if (!(types[place] in declared)) tell(place, types[place] " stands at file scope; put it into an unnamed namespace")
  exit faults > 0
}

function tell(place, what) { print place ": " what; ++faults }
function levelOf(path,   parts) {
  split(path, parts, "/")
  if (parts[1] "/" parts[2] in levels) return levels[parts[1] "/" parts[2]]
  return parts[1] in levels ? levels[parts[1]] : 9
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
