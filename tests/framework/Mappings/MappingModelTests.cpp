// Maps random responses by random definitions, and compares the results with a second implementation of the mapping
// rules for plain values.
#include <gtest/gtest.h>

#include <optional>
#include <random>

#include "framework/Classes/Foundation/Public/Helpers/Objects/QWAggregateError.h"
#include "framework/Classes/Mappings/NSObject+QWMapping2.h"
#include "platform/Foundation/Archives/NSJSONSerialization.h"
#include "tests/framework/Mappings/Films.h"

namespace {

// ---- parsed values

struct Value;
using Entries = std::map<std::string, Value>;
// A tagged value in which only the fields of its kind are filled. Null stands both for a JSON null
// and for a value that wasn't found.
struct Value {
  enum Kind { Null, Text, Number, List, Dictionary } kind = Null;
  std::string text;  // also set for numbers
  std::vector<Value> list;
  Entries entries;

  // Nothing is escaped, so texts and keys must not contain quotes or backslashes. Both loops can
  // share one string because a value has elements or entries, not both.
  std::string json() const {
    std::string all;
    for (auto& element : list) all += (all.empty() ? "" : ",") + element.json();
    for (auto& [key, value] : entries) all += (all.empty() ? "\"" : ",\"") + key + "\":" + value.json();
    return kind == Null     ? "null"
           : kind == Text   ? "\"" + text + "\""
           : kind == Number ? text
           : kind == List   ? "[" + all + "]"
                            : "{" + all + "}";
  }
  // Returns the value at a key path. For a list, these are the values of all its elements.
  Value at(const std::string& path) const {
    auto dot = path.find('.');
    auto key = path.substr(0, dot);
    Value found;
    if (kind == List) {
      found.kind = List;
      // Elements without the key add a Null, so the length stays the same. For "cast.name" and a
      // cast of {"name":"Bo"} and "nobody", the result is Bo and Null, and setList can notice the
      // gap.
      for (auto& element : list) found.list.push_back(element.at(key));
    } else if (auto entry = entries.find(key); entry != entries.end()) {
      found = entry->second;
    }
    return dot == path.npos ? found : found.at(path.substr(dot + 1));
  }
};

Value text(std::string text) { return {Value::Text, std::move(text), {}, {}}; }
Value number(int number) { return {Value::Number, std::to_string(number), {}, {}}; }
Value list(std::vector<Value> list) { return {Value::List, "", std::move(list), {}}; }
Value dictionary(Entries entries) { return {Value::Dictionary, "", {}, std::move(entries)}; }

// ---- the mapping rules

struct Person {
  std::string name = "?";
  bool isDirector = false;
};
// The initial values are what the summary of a new MappedFilm shows: "?" for no title and 0 for no
// year. The year is text so that setScalar can treat it like the title.
struct Film {
  std::string title = "?", year = "0";
  std::vector<std::string> tags;
  std::optional<Person> director;
  std::vector<Person> actors;
  // Adds up over all responses for a film, as does the error that the test passes to the mapping.
  int errors = 0;

  // Must give the same format as the summary of a MappedFilm. The free flag and the poster are
  // left out because no definition here maps them.
  std::string summary() const {
    auto person = [](const Person& p) { return p.name + (p.isDirector ? "!" : ""); };
    auto all = title + (year == "0" ? "" : " " + year) + (director ? " by " + person(*director) : "");
    for (size_t i = 0; i < tags.size(); ++i) all += (i ? "," : " tagged ") + tags[i];
    for (size_t i = 0; i < actors.size(); ++i) all += (i ? "," : " with ") + person(actors[i]);
    return all;
  }
};

struct Entry {
  std::string source;
  bool isOptional = false, hasDefault = false, clearsFirst = false, insertsAtStart = false;
  // For people: the key of their name, if they have their own mappings. Otherwise it is empty, and their properties are
  // found by name.
  std::string nameSource;
  bool createsDirectors = false;

  // The default is inserted as raw JSON, so a text brings its own quotes: "\"None\"" but "7".
  std::string json(const std::string& defaultValue) const {
    std::string all = "{\"@keyPath\":\"" + source + "\"";
    // The flags are deliberately different in form, true, "yes" and 1, and the mapping has to
    // accept each.
    if (isOptional) all += ",\"@optional\":true";
    if (hasDefault) all += ",\"@defaultValue\":" + defaultValue;
    if (clearsFirst) all += ",\"@clearContent\":\"yes\"";
    if (insertsAtStart) all += ",\"@insertContentAtBegin\":1";
    // For people by "nick" that are directors, this adds
    // "@object":{"@mappings":{"name":"nick","@class":"MappedDirector"}}.
    if (!nameSource.empty())
      all += ",\"@object\":{\"@mappings\":{\"name\":\"" + nameSource + "\"" +
             (createsDirectors ? ",\"@class\":\"MappedDirector\"" : "") + "}}";
    return all + "}";
  }
};

// Returns whether the value is missing, so the property isn't set. Counts an error unless the value is optional.
bool isMissing(Film& film, const Entry& entry, const Value& found) {
  film.errors += found.kind == Value::Null && !entry.isOptional;
  return found.kind == Value::Null;
}
// The default replaces even a value from an earlier response, but only for an optional entry. If
// the entry is required, a missing value counts as an error and the old value stays, with or
// without a default.
void setScalar(Film& film, std::string Film::*property, const Entry& entry, const Value& answer,
               const std::string& defaultValue) {
  auto found = answer.at(entry.source);
  if (!isMissing(film, entry, found))
    film.*property = found.text;
  else if (entry.isOptional && entry.hasDefault)
    film.*property = defaultValue;
}
// The name is required here. If it is null or absent, or the value isn't a dictionary, that is one
// error and the person keeps the former name.
void fillByDefinition(Film& film, Person& person, const Entry& entry, const Value& value) {
  auto name = value.at(entry.nameSource);
  name.kind == Value::Null ? void(++film.errors) : void(person.name = name.text);
}
// An absent name changes nothing, whereas an explicit null resets it. Neither is an error.
void fillByNames(Person& person, const Value& value) {
  if (!value.entries.contains("name")) return;
  auto name = value.at("name");
  person.name = name.kind == Value::Null ? "?" : name.text;
}
void setDirector(Film& film, const Entry& entry, const Value& answer) {
  auto found = answer.at(entry.source);
  if (isMissing(film, entry, found)) return;
  // Without its own mappings a person can only be filled from a dictionary. "nobody" is an error
  // and leaves the director as it was. With mappings, the same text still creates a person, whose
  // name is then missing.
  if (entry.nameSource.empty() && found.kind != Value::Dictionary) return void(++film.errors);
  // An existing person is filled again, so the name can survive a response without one. It is
  // replaced only if a director is wanted and it isn't one; a director is never turned back into a
  // plain person.
  if (!film.director || (entry.createsDirectors && !film.director->isDirector))
    film.director = Person{"?", entry.createsDirectors};
  entry.nameSource.empty() ? fillByNames(*film.director, found) : fillByDefinition(film, *film.director, entry, found);
}
// Appends the usable elements to what earlier responses left, or puts them in front in their own
// order: b, c before an existing a gives b, c, a. A missing list returns early, so it doesn't
// clear the content, while an empty one does if clearsFirst is set.
template <class T>
void setList(Film& film, std::vector<T> Film::*property, const Entry& entry, const Value& answer,
             const std::function<bool(T&, const Value&)>& make) {
  auto found = answer.at(entry.source);
  if (isMissing(film, entry, found)) return;
  std::vector<T> elements;
  for (auto& element : found.list)
    if (T t; make(t, element)) elements.push_back(t);
  // Adds at most one error for the list, however many elements were dropped.
  film.errors += elements.size() < found.list.size();
  auto& all = film.*property;
  if (entry.clearsFirst) all.clear();
  all.insert(entry.insertsAtStart ? all.begin() : all.end(), elements.begin(), elements.end());
}

// ---- random definitions and responses

class Dice {
 public:
  explicit Dice(unsigned seed) : random_(seed) {}
  // Needs a positive n, as it is the divisor; results run from 0 to n - 1.
  int below(int n) { return int(random_() % unsigned(n)); }
  bool isOneIn(int count) { return below(count) == 0; }
  std::string oneOf(std::initializer_list<const char*> all) { return all.begin()[below(int(all.size()))]; }

  Value name() { return isOneIn(5) ? Value() : text(oneOf({"Anna", "Bo", "Cy", "Dee"})); }
  // One in eight isn't a dictionary but null or a plain text, to reach the error paths. Otherwise
  // either name may be absent or null, which the rules treat differently.
  Value person() {
    if (isOneIn(8)) return isOneIn(2) ? Value() : text("nobody");
    Entries all;
    if (!isOneIn(4)) all["name"] = name();
    if (!isOneIn(4)) all["nick"] = name();
    return dictionary(all);
  }
  Value listOf(Value (Dice::*element)()) {
    std::vector<Value> all;
    for (int i = below(4); i > 0; --i) all.push_back((this->*element)());
    return list(all);
  }
  // The nested answer is created with outer set to false, which ends the recursion after one
  // level. It serves the key paths that start with "in.".
  Value answer(bool outer = true) {
    Entries all;
    if (!isOneIn(4)) all["t"] = name();
    if (!isOneIn(4)) all["n"] = number(below(3000));
    if (!isOneIn(4)) all["by"] = person();
    if (!isOneIn(4)) all["cast"] = listOf(&Dice::person);
    if (!isOneIn(4)) all["words"] = listOf(&Dice::name);
    if (outer && !isOneIn(4)) all["in"] = answer(false);
    return dictionary(all);
  }
  Entry entry(std::initializer_list<const char*> sources) {
    Entry e{(isOneIn(3) ? "in." : "") + oneOf(sources), isOneIn(2), isOneIn(2), isOneIn(3), isOneIn(3), "", false};
    return e;
  }
  Entry entryOfPeople(std::initializer_list<const char*> sources) {
    auto e = entry(sources);
    if (isOneIn(2)) e.nameSource = oneOf({"name", "nick"});
    // Directors are only possible with own mappings, because json() writes the class among them.
    e.createsDirectors = !e.nameSource.empty() && isOneIn(2);
    // The rules for people have no default, and json() gets an empty one for them, which would
    // make the JSON invalid.
    e.hasDefault = false;
    return e;
  }

 private:
  std::mt19937 random_;
};

// Draws one random entry for each property and uses it twice: json() writes it for the real
// mapping, and map() applies it to the model. A new option has to be added to both.
struct Definition {
  explicit Definition(Dice& dice)
      : title(dice.entry({"t"})),
        year(dice.entry({"n"})),
        tags(dice.entry({"words", "cast.name"})),
        director(dice.entryOfPeople({"by"})),
        actors(dice.entryOfPeople({"cast"})) {
    tags.hasDefault = false;
  }
  std::string json() const {
    return "{\"title\":" + title.json("\"None\"") + ",\"year\":" + year.json("7") + ",\"tags\":" + tags.json("") +
           ",\"director\":" + director.json("") + ",\"actors\":" + actors.json("") + "}";
  }
  void map(Film& film, const Value& answer) const {
    setScalar(film, &Film::title, title, answer, "None");
    setScalar(film, &Film::year, year, answer, "7");
    setList<std::string>(film, &Film::tags, tags, answer, [](auto& tag, auto& value) {
      // Null elements are dropped, which setList counts as an error.
      tag = value.text;
      return value.kind != Value::Null;
    });
    setDirector(film, director, answer);
    setList<Person>(film, &Film::actors, actors, answer, [&](auto& person, auto& value) {
      person.isDirector = actors.createsDirectors;
      // Kept even if the name is missing, as fillByDefinition has already counted that error.
      // Without own mappings, only dictionaries become people.
      if (!actors.nameSource.empty()) return fillByDefinition(film, person, actors, value), true;
      fillByNames(person, value);
      return value.kind == Value::Dictionary;
    });
  }
  // Members are initialized in this order, which is also the order of the draws. Moving one
  // changes what every seed produces.
  Entry title, year, tags, director, actors;
};

Object parsed(const std::string& json) { return NSJSONSerialization::JSONObjectWithData(make<NSData>(json)); }

// Applies three random definitions and responses in a row to the same film, for each of 200 seeds,
// and compares the model after each step.
TEST(Mapping, FollowsItsRulesForAnyResponse) {
  for (unsigned seed = 0; seed < 200; ++seed) {
    Dice dice(seed);
    Film expected;
    auto film = make<MappedFilm>();
    // Kept across the responses, so its list of errors is expected to grow just like the count of
    // the model.
    Ref<NSError> error;
    for (int responses = 0; responses < 3; ++responses) {  // existing objects are filled, and existing lists extended
      Definition definition(dice);
      auto answer = dice.answer();
      definition.map(expected, answer);
      setupWithObjectWithMappingsError(film, parsed(answer.json()), as<NSDictionary>(parsed(definition.json())),
                                       &error);
      auto errors = error ? as<NSArray>(error->userInfo()[QWErrorsKey])->count() : 0;
      // Stops at the first difference, since later responses build on the same film. The seed and
      // both JSON texts are printed to repeat the case.
      ASSERT_EQ(summary(film), expected.summary()) << seed << definition.json() << answer.json();
      ASSERT_EQ(errors, size_t(expected.errors)) << seed << definition.json() << answer.json();
    }
  }
}

}  // namespace
