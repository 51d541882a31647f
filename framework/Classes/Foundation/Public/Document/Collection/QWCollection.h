// An ordered list that notifies observers of each change, and that a feed source can fill page by page. This class is
// abstract. QWArrayCollection is the usual implementation.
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
using QWCollectionReplaceBlock = std::function<void(const Object& object, const Object& previous, int64_t index)>;
using QWCollectionClearBlock = std::function<void()>;
using QWCollectionRangeBlock = std::function<void(NSRange)>;

class QWCollection : public NSObject, public QWFeedSourceDelegate {
  OBJECT(QWCollection, NSObject)
  PROPERTY(int64_t, count, setCount)  // set after each change, so that observers of `count` are notified
  PROPERTY(bool, isFetching, setIsFetching)
  ACCESSORS(Ref<QWFeedSource>, feedSource, setFeedSource)
  PROPERTY(Weak<QWCollectionDelegate>, delegate, setDelegate)

  // Blocks that run after a change, when observers and the delegate have been notified. A block may replace or remove
  // itself.
  PROPERTY(QWCollectionObjectsBlock, addObjectsBlock, setAddObjectsBlock)
  PROPERTY(QWCollectionObjectsBlock, removeObjectsBlock, setRemoveObjectsBlock)
  PROPERTY(QWCollectionReplaceBlock, replaceObjectBlock, setReplaceObjectBlock)
  PROPERTY(QWCollectionClearBlock, clearBlock, setClearBlock)  // runs after removeAllObjects
  PROPERTY(QWCollectionRangeBlock, startFetchingBlock, setStartFetchingBlock)
  PROPERTY(QWCollectionObjectsBlock, endFetchingBlock, setEndFetchingBlock)

  // Creates the initial value for a property of class `declared`. If that is QWCollection itself, creates a
  // QWArrayCollection.
  static Ref<QWCollection> collectionOfClass(Class& declared);

  QWCollection();
  void init() override;
  void init(const Ref<QWFeedSource>& source);
  void init(const Array& objects);
  void dealloc() override;
  virtual void postInit();  // a subclass that overrides this must call the base class

  // Returns the current objects. Later changes of the collection don't change the result.
  virtual Array allObjects() const;
  virtual Object objectAtIndex(int64_t index) const;
  virtual bool containsObject(const Object& object) const;
  virtual Array objectsMatchingPredicate(const Ref<NSPredicate>& predicate) const;
  virtual int64_t indexOfObject(const Object& object) const;  // compares with isEqual(); NSNotFound if there is none
  virtual int64_t indexOfObjectIdenticalTo(const Object& object) const;  // compares addresses

  // The basic edits, which subclasses implement.
  virtual void insertObjectsAtIndexes(const Array& objects, const IndexSet& indexes);
  virtual void removeObjectsAtIndexes(const IndexSet& indexes);
  virtual void removeAllObjects();
  virtual void replaceObjectAtIndexByObject(int64_t index,
                                            const Object& object);  // doesn't notify observers of the objects
  OPERATION("insertObjects:atIndexes:", insertObjectsAtIndexes)
  OPERATION("removeObjectsAtIndexes:", removeObjectsAtIndexes)
  OPERATION("removeAllObjects", removeAllObjects)

  void addObject(const Object& object);
  void addObjectsFromArray(const Array& objects);
  virtual void insertObjectAtIndex(const Object& object, int64_t index);
  void removeObjectAtIndex(int64_t index);
  void removeObject(const Object& object);  // removes this object, not an equal one

  // The observer is notified of each insertion and removal, with the indexes and the objects, and when the complete
  // list is replaced.
  virtual void addObserver(const Object& observer);
  virtual void removeObserver(const Object& observer);

  // Fetches more objects from the feed source, from the collection's current end to the end of the range.
  virtual void fetchRange(NSRange range);
  virtual void cancelFetch();
  void feedSourceDidFetchItemsRange(const Ref<QWFeedSource>& source, const Array& items, NSRange range) override;
  void feedSourceDidFailWithError(const Ref<QWFeedSource>& source, const Ref<NSError>& error) override;
  // Sets the feed source without becoming its delegate. Its pages are then delivered to another collection.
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
  uint64_t nextPageStart_ = NSNotFound;  // number of objects when the next page was requested
};
