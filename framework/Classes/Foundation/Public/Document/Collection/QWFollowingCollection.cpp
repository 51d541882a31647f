#include "framework/Classes/Foundation/Public/Document/Collection/QWFollowingCollection.h"

#include "platform/Runtime/Values/Format.h"

IMPLEMENT(QWFollowingCollection)

void QWFollowingCollection::refuse(const char* operation, std::source_location place) const {
  assertionFailure(
      format("%s %s Not Supported! You must insert in the %s directly.", isa().name(), operation, placeOfEdits())
          ->utf8(),
      place);
}
void QWFollowingCollection::insertObjectsAtIndexes(const Array&, const IndexSet&) { refuse("insertObjects"); }
void QWFollowingCollection::removeObjectsAtIndexes(const IndexSet&) { refuse("removeObjectsAtIndexes"); }
void QWFollowingCollection::removeAllObjects() { refuse("removeAllObjects"); }
void QWFollowingCollection::replaceObjectAtIndexByObject(int64_t, const Object&) { refuse("replaceObjectAtIndex"); }
