// Records that the tests of mappings create.
#pragma once
#include "framework/Classes/Foundation/Public/Document/Collection/QWArrayCollection.h"
#include "framework/Classes/Foundation/Public/Document/QWObject.h"
#include "framework/Classes/Foundation/Public/Runtime/QWPropertyExtendedAttributes.h"
#include "platform/Foundation/Web/NSURL.h"

class MappedPerson : public QWObject {
  OBJECT(MappedPerson, QWObject)
  PROPERTY(String, name, setName, Copy)
  PROPERTY(Object, note, setNote)
};
// Adds no properties. Only the class sets a director apart, which is enough to test that a mapping
// creates the requested class.
class MappedDirector : public MappedPerson {
  OBJECT(MappedDirector, MappedPerson)
};

// Has properties of several kinds, from plain numbers to collections, so that one record can take
// many sorts of mapped values.
class MappedFilm : public QWObject {
  OBJECT(MappedFilm, QWObject)
  PROPERTY(String, title, setTitle, Copy)
  PROPERTY(int, year, setYear)
  PROPERTY(bool, isFree, setIsFree)
  PROPERTY(Ref<NSURL>, poster, setPoster)
  PROPERTY(Ref<MappedPerson>, director, setDirector)
  PROPERTY(Array, tags, setTags)
  PROPERTY(Ref<QWArrayCollection>, actors, setActors)
  void tagsExtendedAttributes(QWPropertyExtendedAttributes& attributes) {
    // The type Array doesn't tell what its elements are, so their class is stated here.
    attributes.setContentType(&NSString::theClass());
  }
  // The name consists of the property's name and a fixed ending. Keep them in step when a property
  // is renamed.
  OPERATION("tagsExtendedAttributes:", tagsExtendedAttributes)
  void actorsExtendedAttributes(QWPropertyExtendedAttributes& attributes) {
    // Lets a new film receive actors although nobody has set a collection.
    attributes.setCreatable(true);
    attributes.setContentType(&MappedPerson::theClass());
  }
  OPERATION("actorsExtendedAttributes:", actorsExtendedAttributes)

  static String shout(Class&, const Object& value, Ref<NSError>*);
  // Each colon stands for one argument after the class, the error included.
  OPERATION("shout:error:", shout)
  static String decorate(Class&, const Object& value, const Object& sign, Ref<NSError>* error);
  OPERATION("decorate:with:error:", decorate)
  static String refuse(Class&, const Object& value, Ref<NSError>* error);
  OPERATION("refuse:error:", refuse)
};

// Returns a film in one line: "Alba 1960 free by Anna! with Bo,Cy". The "!" marks a director.
std::string summary(const Ref<MappedPerson>& person);
// Unset parts are left out, except for the title, which becomes "?".
std::string summary(const Ref<MappedFilm>& film);
