// The base of all records. A record declares its properties, and operations named after them where it reacts to
// changes:
//
//   class QVDMovie : public QWObject {
//     OBJECT(QVDMovie, QWObject)
//     PROPERTY(String, title, setTitle, Copy)
//     void titleChanged();
//     OPERATION("titleChanged", titleChanged)
//     PROPERTY(Ref<QWArrayCollection>, actors, setActors)  // starts with a collection
//     void actorsObjectsAddedAtIndexes(const Array& objects, const IndexSet& indexes);
//     OPERATION("actorsObjectsAdded:atIndexes:", actorsObjectsAddedAtIndexes)
//   };
#pragma once
#include "framework/Classes/Foundation/Public/Document/NSObject+QWObject.h"
#include "platform/Foundation/Archives/NSCoder.h"

class QWClassPropertyDescriptor;
class QWCollection;
class QWPropertyExtendedAttributes;

// What a record is asked when an archive was written by another shape of its class. It may take over the old value.
class QWMigrating {
 public:
  virtual void propertyChangedSerializedObject(const QWClassPropertyDescriptor& property, const Object& archived) = 0;
  virtual void propertyRemovedSerializedObject(const String& name, const Object& archived) = 0;
  virtual void propertyAdded(const QWClassPropertyDescriptor& property) = 0;

 protected:
  ~QWMigrating() = default;
};

class QWObject : public NSObject, public NSCoding, public QWMigrating {
  OBJECT(QWObject, NSObject)
  // While the object store saves the record, and while a conversion fills it: nothing that another record could have.
  PROPERTY(bool, isSaving, setIsSaving, Transient, NotCopiable, NotComparable, NotEditable)
  PROPERTY(bool, isLoading, setIsLoading, Transient, NotCopiable, NotComparable, NotEditable)
  ACCESSORS(String, uniqueId, setUniqueId, Copy, NotEditable)
  PROPERTY(String, objectName, setObjectName, Copy)  // the identity's text, unless it was given one before

  static Object object(Class& receiver) { return receiver.create(); }
  OPERATION("object", object)

  QWObject();
  // The three steps of every record's beginning, also when it comes out of an archive.
  void init() override;
  virtual void initializeProperties();  // makes values for the properties marked as creatable
  virtual void initializeKVO();         // from here on changes reach the operations named after the properties
  virtual void postInit();              // subclasses set their defaults here, and call the base
  OPERATION("postInit", postInit)

  void dealloc() override;
  virtual void uninitializeKVO();
  virtual void uninitializeProperties() {}  // the properties let go of their values themselves

  // Runs what fills the record, with the loading flag set; afterwards it is off, whatever happened.
  void whileLoading(Passing<void()> fill);
  void setLoading(const Ref<NSNumber>& loading) { setIsLoading(loading && loading->boolValue()); }
  OPERATION("setLoading:", setLoading)

  // All properties that are marked as serializable, under their names.
  void encodeWithCoder(NSCoder& coder) override;
  bool initWithCoder(NSCoder& coder) override;
  void propertyChangedSerializedObject(const QWClassPropertyDescriptor& property, const Object& archived) override;
  void propertyRemovedSerializedObject(const String& name, const Object& archived) override;
  void propertyAdded(const QWClassPropertyDescriptor& property) override;

  Object copy() const override;
  String description() const override;
  Object valueForUndefinedKey(Key) override { return {}; }

  // Calls the operations. A subclass that overrides it calls the base.
  void observeValueForKeyPathOfObjectChangeContext(Key keyPath, const Object& object, const NSKeyValueChange& change,
                                                   const void* context) override;

 protected:
  bool observesOwnKey(Key key) const override;
  // Hears of the edits of the collection that a property holds now, and no longer of the one before it.
  void observeCollection(const QWClassPropertyDescriptor& property, const Ref<QWCollection>& collection);
  void stopObservingCollections();

 private:
  struct Hooks;
  struct ClassProperties;
  const ClassProperties& classProperties() const;
  void readArchivedProperty(const QWClassPropertyDescriptor& property, NSCoder& coder);
  void reportRemovedProperties(const std::vector<String>& leftOut, NSCoder& coder);
  bool hasProperty(const String& name, size_t place) const;
  bool setArchivedValue(const QWClassPropertyDescriptor& property, const Object& value);
  bool setArchivedNull(const QWClassPropertyDescriptor& property);
  void callHooks(const Hooks& hooks, const NSKeyValueChange& change);

  String uniqueId_;
};
EXCHANGEABLE(&QWObject::postInit)
