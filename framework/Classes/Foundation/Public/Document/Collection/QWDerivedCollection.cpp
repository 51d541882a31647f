/*
 * Turns the public edits of a derived collection into assertions that name its class, the
 * operation and the collections to edit instead. Subclasses update their content by calling the
 * functions with the qualifier QWArrayCollection::, which bypasses these overrides.
 */
#include "framework/Classes/Foundation/Public/Document/Collection/QWDerivedCollection.h"

#include "platform/Runtime/Values/Format.h"

IMPLEMENT(QWDerivedCollection)

void QWDerivedCollection::refuseEdit(const char* operation, std::source_location place) const {
  assertionFailure(format("%s %s Not Supported! You must insert in the %s directly.", isa().name(), operation,
                          editableCollectionName())
                       ->utf8(),
                   place);
}
void QWDerivedCollection::insertObjectsAtIndexes(const Array&, const IndexSet&) { refuseEdit("insertObjects"); }
void QWDerivedCollection::removeObjectsAtIndexes(const IndexSet&) { refuseEdit("removeObjectsAtIndexes"); }
void QWDerivedCollection::removeAllObjects() { refuseEdit("removeAllObjects"); }
void QWDerivedCollection::replaceObjectAtIndexByObject(int64_t, const Object&) { refuseEdit("replaceObjectAtIndex"); }
