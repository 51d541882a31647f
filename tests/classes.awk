# Reads the headers and sources whose names are in the input, and reports mistakes that the compiler doesn't explain:
#   - an overriding function skips its base class: it calls the function of a class further up instead
#   - an initializer with arguments calls the virtual init(): a subclass whose init() calls that initializer would
#     recurse endlessly
#   - a class has no IMPLEMENT, for which the linker only has a message that is hard to understand
{ files[NR] = $0 }
END {
  for (n = 1; n <= NR; ++n) read(files[n])
  for (location in calls) checkCall(location, calls[location])
  for (location in classes) if (!(classes[location] in implemented)) report(location, classes[location] " has no IMPLEMENT(" classes[location] ") in a source")
  exit faults > 0
}

function report(location, message) { print location ": " message; ++faults }
function matched(line, pattern) { return match(line, pattern) ? substr(line, RSTART, RLENGTH) : "" }

function read(file,   line, number, words, class, name, parameters, isDeclaring) {
  while ((getline line < file) > 0) {
    ++number
    if (line ~ /^ *OBJECT\(/) {
      split(line, words, /[(), ]+/)
      class = words[line ~ /^ / ? 3 : 2]
      classes[file ":" number] = class
      isDeclaring = 1
      bases[scopeOf(file), class] = words[line ~ /^ / ? 4 : 3]
    } else if (line ~ /IMPLEMENT\(|::theClass\(\) \{/) {
      sub(/::theClass.*/, ")", line)
      implemented[matched(matched(line, "[A-Za-z_0-9]+\\)"), "[A-Za-z_0-9]+")]
    } else {
      if (line ~ /^[A-Za-z].*::.*\(/ || (isDeclaring && line ~ /^  [A-Za-z].*\(/)) {  # the first line of a function
        name = matched(substr(line, 1, index(line, "(") - 1), "[A-Za-z_0-9:]+$")
        parameters = substr(line, index(line, "(") + 1)
        if (!isDeclaring && split(name, words, "::") == 2) { class = words[1]; name = words[2] }
      }
      if (class) findCalls(file ":" number, line, class, name)
      if (class && name == "init" && parameters !~ /^\)/ && callsVirtualInit(line))
        report(file ":" number, class "'s init with arguments calls the virtual init(): call super::init() or " class "::init()")
      if (line ~ /^}/) class = isDeclaring = ""
    }
  }
  close(file)
}
function findCalls(location, line, class, name,   words) {
  for (; match(line, /[A-Z][A-Za-z_0-9]*::[a-z][A-Za-z0-9]*\(/); line = substr(line, RSTART + RLENGTH)) {
    split(substr(line, RSTART, RLENGTH - 1), words, "::")
    if (words[2] == name && words[1] != class) calls[location] = class " " name " " words[1]
  }
}
function callsVirtualInit(line) {
  sub(/\/\/.*/, "", line)
  gsub(/this->/, "", line)
  return line ~ /(^|[^A-Za-z_0-9:.>])init\(\)/
}

# Classes in a source are local to it, so several sources may have a class of the same name.
function scopeOf(file) { return file ~ /\.h$/ ? "" : file }
function baseOf(file, class) {
  if ((file, class) in bases) return bases[file, class]
  return ("", class) in bases ? bases["", class] : ""
}
function checkCall(location, call,   words, file, base, above) {
  split(call, words, " ")
  file = substr(location, 1, index(location, ":") - 1)
  base = baseOf(file, words[1])
  for (above = baseOf(file, base); above; above = baseOf(file, above))
    if (above == words[3]) return report(location, words[1] "'s " words[2] " skips the implementation of " base ": call super::" words[2])
}
