/*
 * Holds the operations that mappings can call on values, and turns finished records into one line
 * of text for comparison. The operations differ in how they end: with a value, with null, or with
 * a reported error.
 */
#include "tests/framework/Mappings/Films.h"

#include "platform/Foundation/NSError.h"

IMPLEMENT(MappedPerson)
IMPLEMENT(MappedDirector)
IMPLEMENT(MappedFilm)

String MappedFilm::shout(Class&, const Object& value, Ref<NSError>*) {
  auto text = as<NSString>(value);
  return text && text->length() ? text->uppercaseString() : nullptr;
}
// Gives null if the caller passes no place for an error, so a result also shows that one was
// passed.
String MappedFilm::decorate(Class&, const Object& value, const Object& sign, Ref<NSError>* error) {
  return error ? format("%@%@%@", sign, value, sign) : nullptr;
}
String MappedFilm::refuse(Class&, const Object& value, Ref<NSError>* error) {
  return NSError::report(error, "Films", 8, format("no %@", value));
}

static std::string summary(const Array& list) {
  std::string all;
  for (auto& element : list) {
    auto person = as<MappedPerson>(element);
    all += (all.empty() ? "" : ",") + (person ? summary(person) : element->description()->utf8());
  }
  return all;
}
std::string summary(const Ref<MappedPerson>& person) {
  auto name = person->name() ? person->name()->utf8() : "?";
  return is<MappedDirector>(person) ? name + "!" : name;
}
std::string summary(const Ref<MappedFilm>& film) {
  std::string all = film->title() ? film->title()->utf8() : "?";
  // A year of 0 looks the same as one that was never set.
  if (film->year()) all += " " + std::to_string(film->year());
  if (film->isFree()) all += " free";
  if (film->poster()) all += " at " + film->poster()->absoluteString()->utf8();
  if (film->director()) all += " by " + summary(film->director());
  if (film->tags() && film->tags()->count()) all += " tagged " + summary(film->tags());
  // Unlike the tags, the actors aren't checked for null: the property is declared as creatable.
  if (film->actors()->count()) all += " with " + summary(film->actors()->allObjects());
  return all;
}
