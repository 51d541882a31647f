// An ordered list that tells about every change of it, and that a feed source can fill page by page.
// QWArrayCollection is the one to make; this class leaves the storage to those derived from it.
#pragma once
#include "framework/Classes/Foundation/Public/Document/QWFeedSource.h"

class NSPredicate;
class QWCollection;
class QWPropertyExtendedAttributes;

class QWCollectionDelegate {
 public:
  virtual void documentCollectionDidChange(const Ref<QWCollection>&) {}
  virtual void documentCollectionDidFetchItemsAtRange(const Ref<QWCollection>&, const Array& /*items*/, NSRange) {}
  virtual void documentCollectionFetchDidFailWithError(const Ref<QWCollection>&, const Ref<NSError>&) {}

 protected:
  ~QWCollectionDelegate() = default;
};

using QWCollectionObjectsBlock = std::function<void(const Array& objects, const IndexSet& indexes)>;
using QWCollectionReplaceBlock = std::function<void(const Object& object, const Object& former, int64_t index)>;
using QWCollectionClearBlock = std::function<void()>;
using QWCollectionRangeBlock = std::function<void(NSRange)>;

class QWCollection : public NSObject, public QWFeedSourceDelegate {
  OBJECT(QWCollection, NSObject)
  PROPERTY(int64_t, count, setCount)  // set after every change, for those who observe it
  PROPERTY(bool, isFetching, setIsFetching)
  ACCESSORS(Ref<QWFeedSource>, feedSource, setFeedSource)
  PROPERTY(Weak<QWCollectionDelegate>, delegate, setDelegate)

  // Each runs once the change is made and observers and the delegate were told. It may replace or drop itself.
  PROPERTY(QWCollectionObjectsBlock, addObjectsBlock, setAddObjectsBlock)
  PROPERTY(QWCollectionObjectsBlock, removeObjectsBlock, setRemoveObjectsBlock)
  PROPERTY(QWCollectionReplaceBlock, replaceObjectBlock, setReplaceObjectBlock)
  PROPERTY(QWCollectionClearBlock, clearBlock, setClearBlock)  // after removeAllObjects
  PROPERTY(QWCollectionRangeBlock, startFetchingBlock, setStartFetchingBlock)
  PROPERTY(QWCollectionObjectsBlock, endFetchingBlock, setEndFetchingBlock)

  // A new one for a property of that class. Where any collection will do, it has a list of its own.
  static Ref<QWCollection> collectionOfClass(Class& declared);

  QWCollection();
  void init() override;
  void init(const Ref<QWFeedSource>& source);
  void init(const Array& objects);
  void dealloc() override;
  virtual void postInit();  // subclasses set up their storage here, and call the base

  // The list as it is now; it won't follow later changes.
  virtual Array allObjects() const;
  virtual Object objectAtIndex(int64_t index) const;
  virtual bool containsObject(const Object& object) const;
  virtual Array objectsMatchingPredicate(const Ref<NSPredicate>& predicate) const;
  virtual int64_t indexOfObject(const Object& object) const;             // by equality; NSNotFound for none
  virtual int64_t indexOfObjectIdenticalTo(const Object& object) const;  // by identity

  // All edits end in these four.
  virtual void insertObjectsAtIndexes(const Array& objects, const IndexSet& indexes);
  virtual void removeObjectsAtIndexes(const IndexSet& indexes);
  virtual void removeAllObjects();
  virtual void replaceObjectAtIndexByObject(int64_t index, const Object& object);  // observers are not told
  OPERATION("insertObjects:atIndexes:", insertObjectsAtIndexes)
  OPERATION("removeObjectsAtIndexes:", removeObjectsAtIndexes)
  OPERATION("removeAllObjects", removeAllObjects)

  void addObject(const Object& object);
  void addObjectsFromArray(const Array& objects);
  virtual void insertObjectAtIndex(const Object& object, int64_t index);
  void removeObjectAtIndex(int64_t index);
  void removeObject(const Object& object);  // this one, not an equal one

  // The observer hears of changes as of those of a property: with their kind, their indexes, new and old objects.
  virtual void addObserver(const Object& observer);
  virtual void removeObserver(const Object& observer);

  // Asks the feed source for what the collection lacks of the range.
  virtual void fetchRange(NSRange range);
  virtual void cancelFetch();
  void feedSourceDidFetchItemsRange(const Ref<QWFeedSource>& source, const Array& items, NSRange range) override;
  void feedSourceDidFailWithError(const Ref<QWFeedSource>& source, const Ref<NSError>& error) override;
  // Refers to a source whose pages go to another collection.
  void shareFeedSource(const Ref<QWFeedSource>& source);

  Object copy() const override;
  void observeValueForKeyPathOfObjectChangeContext(Key keyPath, const Object& object, const NSKeyValueChange& change,
                                                   const void* context) override;

  void feedSourceExtendedAttributes(QWPropertyExtendedAttributes& attributes);
  OPERATION("feedSourceExtendedAttributes:", feedSourceExtendedAttributes)
  void delegateExtendedAttributes(QWPropertyExtendedAttributes& attributes);
  OPERATION("delegateExtendedAttributes:", delegateExtendedAttributes)

 private:
  bool isCurrentFeedSource(const Ref<QWFeedSource>& source) const;

  Ref<QWFeedSource> feedSource_;
  uint64_t nextPageStart_ = NSNotFound;  // where the list ended when its next page was asked for
};
