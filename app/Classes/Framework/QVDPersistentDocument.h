// Stores lists of objects by key for the whole application. Feed sources fill the lists, and screens read and observe
// them. Lists with a persistent key are archived and loaded again at the next start. Everything here is called on the
// main thread.
#pragma once
#include <set>

#include "platform/Runtime/Values/Values.h"

class QVDPersistentDocument;
class QWFeedSource;

class QVDDocumentProtocol {
 public:
  // Returns the list itself. Callers must not change it, because only the document's functions notify observers.
  virtual Ref<NSMutableArray> objectsForKey(const String& key) = 0;
  virtual void addObjectsForKey(const Array& objects, const String& key) = 0;
  virtual void addObjectsAtIndexForKey(const Array& objects, uint64_t index, const String& key) = 0;
  virtual void removeObjectsForKey(const Array& objects, const String& key) = 0;  // removes the first equal object
  virtual void removeAllObjectsForKey(const String& key) = 0;

  // An observer is notified after each change and gets its kind, its indexes and the objects. The list doesn't have to
  // exist yet.
  virtual void addObserverForKey(const Object& observer, const String& key) = 0;
  virtual void removeObserverForKey(const Object& observer, const String& key) = 0;

  // A retained list is removed when the last owner releases it.
  virtual void retainObjectsForKey(const String& key) = 0;
  virtual void releaseObjectsForKey(const String& key) = 0;

  // Each list has one feed source, even if several screens show it. Observers of "dataSources" are notified when a
  // source is replaced.
  virtual void fetchRangeForKey(NSRange range, const String& key) = 0;  // fetches `range.length` more objects
  virtual void setDataSourceForKey(const Ref<QWFeedSource>& source, const String& key) = 0;
  virtual Ref<QWFeedSource> dataSourceForKey(const String& key) = 0;

 protected:
  ~QVDDocumentProtocol() = default;
};

class QVDPersistentDocumentDelegate {
 public:
  virtual void documentDidLoadObjectsForKey(const Ref<QVDPersistentDocument>& document, const Array& objects,
                                            const String& key) = 0;
  virtual void documentDidSaveObjectsForKey(const Ref<QVDPersistentDocument>& document, const Array& objects,
                                            const String& key) = 0;
  virtual void documentCouldNotSaveObjectsForKey(const Ref<QVDPersistentDocument>&, const String& /*key*/) {}

 protected:
  ~QVDPersistentDocumentDelegate() = default;
};

class QVDPersistentDocument : public NSObject, public QVDDocumentProtocol {
  OBJECT(QVDPersistentDocument, NSObject)
  static Ref<QVDPersistentDocument> sharedDocument();
  void init() override;

  PROPERTY(MutableDictionary, objects, setObjects)                  // the lists by key
  PROPERTY(MutableDictionary, objectsRefCount, setObjectsRefCount)  // number of owners by key
  PROPERTY(MutableDictionary, dataSources, setDataSources)          // feed sources by key; observable
  PROPERTY(Ref<NSMutableArray>, persistentKeys, setPersistentKeys)  // keys of the lists that are archived
  PROPERTY(bool, autoSave, setAutoSave)                             // archives a list after each change
  PROPERTY(Weak<QVDPersistentDocumentDelegate>, delegate, setDelegate)

  Ref<NSMutableArray> objectsForKey(const String& key) override { return mutableObjectsForKey(key); }
  void addObjectsForKey(const Array& objects, const String& key) override;
  void addObjectsAtIndexForKey(const Array& objects, uint64_t index, const String& key) override;
  void removeObjectsForKey(const Array& objects, const String& key) override;
  void removeAllObjectsForKey(const String& key) override;

  // Moves an object within its list. An index past the end means the last position. Subclasses don't treat this as a
  // removal, because their overrides aren't called.
  void moveObjectToIndexForKey(const Object& object, uint64_t index, const String& key);

  void addObserverForKey(const Object& observer, const String& key) override;
  void removeObserverForKey(const Object& observer, const String& key) override;

  void retainObjectsForKey(const String& key) override;
  void releaseObjectsForKey(const String& key) override;

  void fetchRangeForKey(NSRange range, const String& key) override;
  void setDataSourceForKey(const Ref<QWFeedSource>& source, const String& key) override;
  Ref<QWFeedSource> dataSourceForKey(const String& key) override;

  PROPERTY(String, currentLanguage, setCurrentLanguage, Copy)  // the language of the listed films

  // The page that each grid showed last, or -1.
  PROPERTY(MutableDictionary, currentPageForViews, setCurrentPageForViews)
  int32_t currentPageForKey(const String& key) const;
  void setCurrentPageForKey(int64_t page, const String& key);
  void removePageForKey(const String& key);

  void save();  // archives all persistent lists that have been loaded
  void saveObjectsForKey(const String& key);
  Ref<NSMutableArray> loadObjectsForKey(const String& key);
  Ref<NSMutableArray> mutableObjectsForKey(const String& key);

 protected:
  virtual void removeList(const String& key);  // removes a list that no longer has an owner

 private:
  bool isPersistent(const String& key) const;
  void insertArchivedObjects(const Ref<NSMutableArray>& list, const Array& saved, const String& key);
  void removeAtIndexes(const IndexSet& indexes, const String& key);
  void changeList(const String& key, NSKeyValueChangeKind kind, const IndexSet& indexes,
                  FunctionRef<void(NSMutableArray&)> write);

  std::set<std::string> unreadKeys_;  // their archives could not be opened; each use of the list tries again
};
