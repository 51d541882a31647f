/*
 * Checks weak references that call back when their object goes away. The fixture owns two lists
 * and a text that the callbacks extend; a test drops the last strong reference to a list and then
 * reads which callbacks ran. A reference can be copied, moved to another object or released before
 * that, or even created while the destruction is running.
 */
#include <gtest/gtest.h>

#include "framework/Classes/Foundation/Public/QWWeakRef.h"
#include "platform/Runtime/Values/Values.h"

namespace {

// The tests use empty lists, which are all equal, so only their identity distinguishes them.
struct WeakRefs : testing::Test {
  // Appends the name with a question mark if the object is already unreachable during the
  // callback, so expected texts without one also prove that it was still usable.
  Ref<QWWeakRef> countingReference(const Object& object, const char* name) {
    return QWWeakRef::weakRefWithObjectBlock(
        object, [this, name](auto& reference) { calls += std::string(name) + (reference->object() ? " " : "? "); });
  }
  Object object = make<NSMutableArray>(), other = make<NSMutableArray>();
  std::string calls;
};

TEST_F(WeakRefs, CallBackOnceWhileTheObjectCanStillBeUsed) {
  auto reference = countingReference(object, "first"), copy = as<QWWeakRef>(reference->copy());
  EXPECT_EQ(reference->object(), object);
  object = nullptr;
  EXPECT_EQ(calls, "first first ") << "the copy calls back as well";
  EXPECT_FALSE(reference->object());
  EXPECT_FALSE(copy->object());
}

TEST_F(WeakRefs, SendTheirActionToAnExistingTarget) {
  Object received;
  auto target = QWCallback::callbackWithBlock([&](auto& reference) { return received = reference; });
  // Fails the test if it runs: the reference must not keep its target alive, and a target that is
  // gone gets no action.
  auto dead = QWCallback::callbackWithBlock([&](auto&) { return ADD_FAILURE(), nullptr; });
  auto reference = QWWeakRef::weakRefWithObjectTargetAction(object, target, "execute:");
  auto other = QWWeakRef::weakRefWithObjectTargetAction(object, dead, "execute:");
  dead = nullptr;
  object = nullptr;
  EXPECT_EQ(received, reference);
}

TEST_F(WeakRefs, OnlyCallBackForTheObjectTheyPointTo) {
  auto moved = countingReference(object, "moved"), cleared = countingReference(object, "cleared"),
       dropped = countingReference(object, "dropped");
  moved->setObject(other);
  // Setting the same object twice must not register a second callback.
  moved->setObject(other);
  cleared->setObject(nullptr);
  dropped = nullptr;
  object = nullptr;
  EXPECT_EQ(calls, "");
  other = nullptr;
  EXPECT_EQ(calls, "moved ");
}

TEST_F(WeakRefs, CanBeCreatedAndReleasedDuringTheDestruction) {
  Ref<QWWeakRef> lateReference, second = countingReference(object, "second"), third;
  auto first = QWWeakRef::weakRefWithObjectBlock(object, [&](auto& reference) {
    calls += "first ";
    // The object is already being destroyed here, yet a new reference to it must work and be
    // called back in turn, while releasing third and moving first must not disturb the references
    // still to be called.
    lateReference = countingReference(reference->object(), "late");
    third = nullptr;
    reference->setObject(other);
  });
  third = QWWeakRef::weakRefWithObject(object);
  object = nullptr;
  // The order of the callbacks is left open, so each name is searched for on its own.
  for (auto name : {"first ", "second ", "late "}) EXPECT_NE(calls.find(name), calls.npos) << name;
  EXPECT_EQ(first->object(), other);
  EXPECT_FALSE(lateReference->object());

  bool isFound = false;  // whether the object's first weak reference still finds it while it is being destroyed
  auto last = make<NSMutableArray>();
  auto observer = whenDestroyed(*last, [&](auto& o) { isFound = bool(QWWeakRef::weakRefWithObject(&o)->object()); });
  last = nullptr;
  EXPECT_TRUE(isFound);
}

TEST_F(WeakRefs, AreEqualForTheSameObjectAndCallback) {
  auto callback = QWCallback::callbackWithBlock([](auto&) { return nullptr; });
  auto reference = QWWeakRef::weakRefWithObjectCallback(object, callback);
  auto same = QWWeakRef::weakRefWithObjectCallback(object, callback);
  EXPECT_TRUE(equal(reference, same));
  EXPECT_EQ(reference->hash(), same->hash());
  EXPECT_FALSE(equal(reference, QWWeakRef::weakRefWithObject(object)));
  EXPECT_FALSE(equal(reference, QWWeakRef::weakRefWithObjectCallback(other, callback)));
  auto expected = format("QWWeakRef<%p> : { object : NSMutableArray<%p> }", reference.root(), object.root());
  EXPECT_TRUE(equal(reference->description(), expected)) << reference->description()->utf8();

  // As a key, the reference needs a hash that does not depend on the list's contents: adding an
  // element changes the value, and the equal reference must still find the entry.
  auto book = make<NSMutableDictionary>();
  book->setObjectForKey("bindings", reference);
  as<NSMutableArray>(object)->addObject("a change of its value");
  EXPECT_TRUE(equal(book->objectForKey(Object(same)), "bindings"));
}

}  // namespace
