// Lists of objects by key, for the whole application: screens read and observe them, feed sources fill them, and some
// stay from one start to the next. On the main thread only.
#pragma once
#include <set>

#include "platform/Runtime/Values/Values.h"

class QVDPersistentDocument;
class QWFeedSource;

class QVDDocumentProtocol {
 public:
  // The list itself, to be read. Only the document changes it, so that everybody hears of it.
  virtual Ref<NSMutableArray> objectsForKey(const String& key) = 0;
  virtual void addObjectsForKey(const Array& objects, const String& key) = 0;
  virtual void addObjectsAtIndexForKey(const Array& objects, uint64_t index, const String& key) = 0;
  virtual void removeObjectsForKey(const Array& objects, const String& key) = 0;  // the first equal one of each
  virtual void removeAllObjectsForKey(const String& key) = 0;

  // An observer gets each change with its kind, its indexes and the objects, after it was made. The key may have no
  // list yet.
  virtual void addObserverForKey(const Object& observer, const String& key) = 0;
  virtual void removeObserverForKey(const Object& observer, const String& key) = 0;

  // A list that somebody has retained goes when the last one releases it.
  virtual void retainObjectsForKey(const String& key) = 0;
  virtual void releaseObjectsForKey(const String& key) = 0;

  // Each list has one source, whoever shows it. Observers of "dataSources" hear when another one takes its place.
  virtual void fetchRangeForKey(NSRange range, const String& key) = 0;  // as many more objects as the range is long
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
  static Ref<QVDPersistentDocument> sharedDocument();  // the application's
  void init() override;

  PROPERTY(MutableDictionary, objects, setObjects)                  // the lists
  PROPERTY(MutableDictionary, objectsRefCount, setObjectsRefCount)  // how many have retained them
  PROPERTY(MutableDictionary, dataSources, setDataSources)          // what fetches more for them; observable
  PROPERTY(Ref<NSMutableArray>, persistentKeys, setPersistentKeys)  // those that stay in archives
  PROPERTY(bool, autoSave, setAutoSave)                             // after each change
  PROPERTY(Weak<QVDPersistentDocumentDelegate>, delegate, setDelegate)

  Ref<NSMutableArray> objectsForKey(const String& key) override { return mutableObjectsForKey(key); }
  void addObjectsForKey(const Array& objects, const String& key) override;
  void addObjectsAtIndexForKey(const Array& objects, uint64_t index, const String& key) override;
  void removeObjectsForKey(const Array& objects, const String& key) override;
  void removeAllObjectsForKey(const String& key) override;

  // Within its list; past the end is the last place. Whatever else belongs to a removal doesn't happen.
  void moveObjectToIndexForKey(const Object& object, uint64_t index, const String& key);

  void addObserverForKey(const Object& observer, const String& key) override;
  void removeObserverForKey(const Object& observer, const String& key) override;

  void retainObjectsForKey(const String& key) override;
  void releaseObjectsForKey(const String& key) override;

  void fetchRangeForKey(NSRange range, const String& key) override;
  void setDataSourceForKey(const Ref<QWFeedSource>& source, const String& key) override;
  Ref<QWFeedSource> dataSourceForKey(const String& key) override;

  PROPERTY(String, currentLanguage, setCurrentLanguage, Copy)  // of what the lists hold

  // The page that a grid showed last; -1 for none.
  PROPERTY(MutableDictionary, currentPageForViews, setCurrentPageForViews)
  int32_t currentPageForKey(const String& key) const;
  void setCurrentPageForKey(int64_t page, const String& key);
  void removePageForKey(const String& key);

  void save();  // the lists of all persistent keys, as far as they were read
  void saveObjectsForKey(const String& key);
  Ref<NSMutableArray> loadObjectsForKey(const String& key);
  Ref<NSMutableArray> mutableObjectsForKey(const String& key);

 protected:
  virtual void removeList(const String& key);  // the last one has let go of the list

 private:
  bool isPersistent(const String& key) const;
  void insertArchivedObjects(const Ref<NSMutableArray>& list, const Array& saved, const String& key);
  void removeAtIndexes(const IndexSet& indexes, const String& key);
  void changeList(const String& key, NSKeyValueChangeKind kind, const IndexSet& indexes,
                  Passing<void(NSMutableArray&)> write);

  std::set<std::string> unreadKeys_;  // keys whose archives could not be opened; they are tried again with each use
};
