// The base class of all model objects. A subclass declares properties. To react to their changes, it implements
// operations that are named after them:
//
//   class QVDMovie : public QWObject {
//     OBJECT(QVDMovie, QWObject)
//     PROPERTY(String, title, setTitle, Copy)
//     void titleChanged();
//     OPERATION("titleChanged", titleChanged)
//     PROPERTY(Ref<QWArrayCollection>, actors, setActors)  // starts with an empty collection
//     void actorsObjectsAddedAtIndexes(const Array& objects, const IndexSet& indexes);
//     OPERATION("actorsObjectsAdded:atIndexes:", actorsObjectsAddedAtIndexes)
//   };
#pragma once
#include "framework/Classes/Foundation/Public/Document/NSObject+QWObject.h"
#include "platform/Foundation/Archives/NSCoder.h"

class QWClassPropertyDescriptor;
class QWCollection;
class QWPropertyExtendedAttributes;

// Called when an archive was written by another version of the class. A class can convert the old values here.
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
  // These flags are set while the object store saves the object, and while its properties are set from stored or
  // received data. They aren't archived or copied, because they only describe the state of this object.
  PROPERTY(bool, isSaving, setIsSaving, Transient, NotCopiable, NotComparable, NotEditable)
  PROPERTY(bool, isLoading, setIsLoading, Transient, NotCopiable, NotComparable, NotEditable)
  // Null until it is set. If it is still null when the object is saved in the store, it becomes `stringWithNewUUID()`.
  ACCESSORS(String, uniqueId, setUniqueId, Copy, NotEditable)
  PROPERTY(String, objectName, setObjectName, Copy)  // if it is null, setUniqueId() sets it to the identifier

  static Object object(Class& receiver) { return receiver.create(); }
  OPERATION("object", object)

  QWObject();
  // Calls the next three functions. Objects that are read from an archive are initialized in the same way.
  void init() override;
  virtual void initializeProperties();  // creates values for properties marked as creatable
  virtual void initializeKVO();         // from now on, changes call the operations named after the properties
  virtual void postInit();              // subclasses set their defaults here, and call the base class
  OPERATION("postInit", postInit)

  void dealloc() override;
  virtual void uninitializeKVO();
  virtual void uninitializeProperties() {}  // does nothing, because the properties release their values themselves

  // Runs `fill`, which sets the object's properties, while isLoading is true. It is reset afterwards, even if `fill`
  // throws.
  void whileLoading(FunctionRef<void()> fill);
  void setLoading(const Ref<NSNumber>& loading) { setIsLoading(loading && loading->boolValue()); }
  OPERATION("setLoading:", setLoading)

  // Archives all properties that are marked as serializable, under their names.
  void encodeWithCoder(NSCoder& coder) override;
  bool initWithCoder(NSCoder& coder) override;
  void propertyChangedSerializedObject(const QWClassPropertyDescriptor& property, const Object& archived) override;
  void propertyRemovedSerializedObject(const String& name, const Object& archived) override;
  void propertyAdded(const QWClassPropertyDescriptor& property) override;

  Object copy() const override;
  String description() const override;
  Object valueForUndefinedKey(Key) override { return {}; }

  // Calls the operations for changes. A subclass that overrides this must call the base class.
  void observeValueForKeyPathOfObjectChangeContext(Key keyPath, const Object& object, const NSKeyValueChange& change,
                                                   const void* context) override;

 protected:
  bool observesOwnKey(Key key) const override;
  // Observes the edits of the property's current collection, and stops observing its previous one.
  void observeCollection(const QWClassPropertyDescriptor& property, const Ref<QWCollection>& collection);
  void stopObservingCollections();

 private:
  struct Hooks;
  struct ClassProperties;
  const ClassProperties& classProperties() const;
  void readArchivedProperty(const QWClassPropertyDescriptor& property, NSCoder& coder);
  void reportRemovedProperties(const std::vector<String>& removedNames, NSCoder& coder);
  bool hasPropertyWithIndexHint(const String& name, size_t archivedIndex) const;
  bool setValueFromArchive(const QWClassPropertyDescriptor& property, const Object& value);
  bool setNullFromArchive(const QWClassPropertyDescriptor& property);
  void callHooks(const Hooks& hooks, const NSKeyValueChange& change);

  String uniqueId_;
};
EXCHANGEABLE(&QWObject::postInit)
