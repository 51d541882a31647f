#include "framework/Classes/Foundation/Public/Document/Collection/QWFollowingCollection.h"

#include "platform/Runtime/Values/Format.h"

IMPLEMENT(QWFollowingCollection)

void QWFollowingCollection::refuseEdit(const char* operation, std::source_location place) const {
  assertionFailure(format("%s %s Not Supported! You must insert in the %s directly.", isa().name(), operation,
                          editableCollectionName())
                       ->utf8(),
                   place);
}
void QWFollowingCollection::insertObjectsAtIndexes(const Array&, const IndexSet&) { refuseEdit("insertObjects"); }
void QWFollowingCollection::removeObjectsAtIndexes(const IndexSet&) { refuseEdit("removeObjectsAtIndexes"); }
void QWFollowingCollection::removeAllObjects() { refuseEdit("removeAllObjects"); }
void QWFollowingCollection::replaceObjectAtIndexByObject(int64_t, const Object&) { refuseEdit("replaceObjectAtIndex"); }
