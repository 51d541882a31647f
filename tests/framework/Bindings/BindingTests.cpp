/*
 * Checks that bindings carry changes between properties, blocks, actions, notifications,
 * collections and controls, and that they end when they should. A binding belongs to the context
 * that is open while it is created; ending the context leaves the binding at work, and it goes
 * away when the context is removed or an object it depends on is destroyed. The manager behind
 * this is shared by the process, so tests clean up their contexts and many finish by expecting a
 * count of zero. Context options decide on which thread a change is delivered and whether the
 * change waits for it, and tests with delayed delivery step a clock to let the run loop work.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <random>
#include <thread>

#include "framework/Classes/Bindings/Private/QWBindingsManager.h"
#include "framework/Classes/Bindings/Public/NSNotificationCenter+QWBindings.h"
#include "framework/Classes/Bindings/Public/NSObject+QWBindingContext.h"
#include "framework/Classes/Bindings/Public/NSObject+QWBindings.h"
#include "framework/Classes/Bindings/Public/QWCollection+QWBindings.h"
#include "framework/Classes/Bindings/Public/UIControl+QWBindings.h"
#include "framework/Classes/Foundation/Public/Document/Collection/QWFilteredCollection.h"
#include "framework/Classes/Foundation/Public/NSObject+QWSingleton.h"
#include "framework/Classes/Foundation/Public/QWConfiguration.h"
#include "platform/Foundation/Text/NSPredicate.h"
#include "platform/Runtime/Values/Format.h"
#include "platform/Runtime/Values/NSArray.h"
#include "platform/Runtime/Values/NSString.h"
#include "platform/UIKit/Views/UILabel.h"
#include "tests/Log.h"
#include "tests/SteppedClock.h"

namespace {

class BoundReader : public NSObject {  // an object with properties to bind
  OBJECT(BoundReader, NSObject)
  PROPERTY(String, title, setTitle, Copy)
  PROPERTY(int, page, setPage)
  PROPERTY(double, progress, setProgress)
  PROPERTY(Array, notes, setNotes)
  PROPERTY(Ref<BoundReader>, next, setNext)
  void read() { setPage(page() + 1); }
  // Makes the method reachable by the name that bindEventTargetAction is given as text.
  OPERATION("read", read)
  void note(const Object& what) { recorded += what->description()->utf8() + ";"; }
  OPERATION("note:", note)
  std::string recorded;
};
IMPLEMENT(BoundReader)

class BindsWhenDestroyed : public NSObject {
  OBJECT(BindsWhenDestroyed, NSObject)
  void dealloc() override {
    // This runs when the last reference goes, which several tests arrange to happen while the
    // manager is removing bindings. It removes and creates bindings in the very context that is
    // being worked on.
    beginBindingsContextPolicy("test", QWBindingsContextPolicyRemovePreviousBindings);
    bindToObjectWithKeyPath(film, "page", film, "title");
    endBindingsContext();
  }
  Ref<BoundReader> film;
};
IMPLEMENT(BindsWhenDestroyed)

// Opens a bindings context for the lifetime of this object, and ends the bindings that are left in it.
struct Context {
  explicit Context(int64_t options = QWBindingsContextOptionsDefault) { beginBindingsContextOptions("test", options); }
  // Ending the context does not end its bindings, so they are removed by name as well. Where the
  // observed object outlives the context, as in bindAndChange, nothing else would end them, and
  // their blocks refer to local variables.
  ~Context() {
    endBindingsContext();
    removeAllBindingsForContext("test");
  }
};

// Counts the entries that the manager keeps by context, which need not be the number of bindings:
// EndsOnTheMainThread has two bindings in one context and expects 1. Zero means that nothing is
// left.
size_t bindingCount() { return QWBindingsManager::defaultManager()->bindingsForContext()->count(); }
// Returns 0 if the manager has no pool for this class of binder yet.
size_t idleBinderCount(const char* binder) {
  auto pool = as<NSArray>(QWBindingsManager::defaultManager()->bindingsPoolForClass()->objectForKey(binder));
  return pool ? pool->count() : 0;
}
void post(const char* name, const Object& sender = nullptr) {
  NSNotificationCenter::defaultCenter()->postNotificationNameObject(name, sender);
}

TEST(Binding, RunsAfterEachChange) {
  Context context;
  auto reader = make<BoundReader>();
  std::string events;
  bindExecuteBlockImmediatlyWithBlock(reader, "title", true,
                                      [&](auto& title) { events += format("%@;", title)->utf8(); });
  bindTargetAction(reader, "page", reader, "note:");
  reader->setTitle("Alba");
  reader->setTitle(nullptr);
  reader->setPage(7);
  // The immediate run passes a null value, printed as (null), while a later change to null arrives
  // as an object that prints as <null>. A block has to cope with both.
  EXPECT_EQ(events, "(null);Alba;<null>;");
  EXPECT_EQ(reader->recorded, "7;");

  std::string all;
  bindPropertyChangeWithBlock(reader, [&](auto& name, auto& value) { all += format("%@=%@;", name, value)->utf8(); });
  reader->setPage(8);
  reader->setTitle("Notte");
  EXPECT_EQ(all, "page=8;title=Notte;");
}

TEST(Binding, CopiesAValueToAnotherProperty) {
  Context context;
  auto from = make<BoundReader>(), to = make<BoundReader>();
  from->setPage(7);
  // Binding copies the current value at once and converts it to the type of the target, here from
  // the number 7 to the text "7".
  bindToObjectWithKeyPath(from, "page", to, "title");
  EXPECT_TRUE(equal(to->title(), "7"));
  bindToObjectWithKeyPath(from, "title", to, "title");
  EXPECT_FALSE(to->title());
  from->setTitle("Alba");
  EXPECT_TRUE(equal(to->title(), "Alba"));
  to->setTitle("other");
  EXPECT_TRUE(equal(from->title(), "Alba"));
  from->setTitle(nullptr);
  EXPECT_FALSE(to->title());

  bindToObjectWithKeyPath(to, "title", from, "title");  // in both directions
  from->setTitle("a");
  to->setTitle("b");
  EXPECT_TRUE(equal(from->title(), "b"));
  bindToObjectWithKeyPath(to, "title", from, "page");
  bindToObjectWithKeyPath(from, "page", to, "title");  // through a property of another type
  // The text becomes the number 7, which is bound back to the text, so the leading zeros are lost.
  // The circle settles because 7 and "7" convert into each other without a further change.
  to->setTitle("007");
  EXPECT_EQ(from->page(), 7);
  EXPECT_TRUE(equal(to->title(), "7"));

  to = nullptr;
  from->setTitle("Notte");
  EXPECT_EQ(bindingCount(), 0u);
}

TEST(Binding, SettlesAlthoughTheValueIsNotANumber) {
  Context context;
  auto reader = make<BoundReader>(), slider = make<BoundReader>();
  bindToObjectWithKeyPath(reader, "progress", slider, "progress");
  bindToObjectWithKeyPath(slider, "progress", reader, "progress");
  // NaN is not equal to itself, so a circle that stops when old and new values compare equal with
  // == would go round for ever.
  reader->setProgress(NAN);  // page 0 of 0
  EXPECT_TRUE(std::isnan(slider->progress()));
  slider->setProgress(0.5);
  EXPECT_EQ(reader->progress(), 0.5);
}

// Changes properties that are bound in a circle, and sometimes lets the run loop deliver the changes in between.
TEST(Binding, BringsTheLastChangeToAllPropertiesInACircle) {
  SteppedClock clock;
  std::mt19937 random(1);
  // Covers both settings of two flags: 16 makes the change wait until the binding has run, and 1
  // makes it run on the main thread. Without 16 the values arrive later, through the run loop.
  for (int64_t options : {0, 1, 16, 17})
    for (size_t size : {2, 3}) {
      Context context(options);
      std::vector<Ref<BoundReader>> readers;
      for (size_t i = 0; i < size; ++i) readers.push_back(make<BoundReader>());
      // The remainder closes the circle: with three readers, 0 is bound to 1, 1 to 2 and 2 back to
      // 0.
      for (size_t i = 0; i < size; ++i) bindToObjectWithKeyPath(readers[i], "page", readers[(i + 1) % size], "page");
      // Delivers the copies made by the binding itself, so that they can't mix with the first
      // change.
      clock.step();
      for (int page = 1; page < 100; ++page) {
        readers[random() % size]->setPage(page);
        // About half of the changes are followed by another one before the run loop has worked, so
        // several are on their way at once. Page numbers don't repeat, which makes an outdated
        // value visible, and the fixed seed repeats the same sequence on each run.
        if (random() % 2) continue;
        clock.step();
        for (auto& reader : readers) EXPECT_EQ(reader->page(), page) << "options " << options << ", circle of " << size;
      }
    }
}

TEST(Binding, BringsTheLastChangeToTheEndOfAChain) {
  SteppedClock clock;
  for (int64_t options : {0, 1, 16, 17}) {
    Context context(options);
    auto first = make<BoundReader>(), second = make<BoundReader>(), third = make<BoundReader>();
    bindToObjectWithKeyPath(first, "page", second, "page");
    bindToObjectWithKeyPath(second, "page", third, "page");
    first->setPage(2);
    second->setPage(1);
    clock.step();
    // Compares the two ends and not a number: if delivery is delayed, the 2 from the first reader
    // may still arrive at the second after its own 1. Whatever the second one settles on must
    // reach the third.
    EXPECT_EQ(third->page(), second->page()) << "options " << options;
  }
}

TEST(Binding, FollowsKeyPathsAtBothEnds) {
  Context context;
  auto from = make<BoundReader>(), to = make<BoundReader>(), one = make<BoundReader>(), two = make<BoundReader>();
  to->setNext(one);
  bindToObjectWithKeyPath(from, "next.title", to, "next.title");
  // Replacing an object in the middle of the source path must move the observation to the new one,
  // as the next line relies on.
  from->setNext(two);
  two->setTitle("a");
  EXPECT_TRUE(equal(one->title(), "a"));
  to->setNext(nullptr);
  two->setTitle("b");
  to->setNext(one);
  // The "b" was sent while the target path led nowhere, so it is dropped. Putting the target back
  // does not copy the value again; that takes a change at the source.
  EXPECT_TRUE(equal(one->title(), "a"));
  // A source path that is cut off counts as a change to null, and this does reach the target.
  from->setNext(nullptr);
  EXPECT_FALSE(one->title());
}

TEST(Binding, CopiesAnEditedListCompletely) {
  Context context;
  auto from = make<BoundReader>(), to = make<BoundReader>();
  std::string events;
  bindToObjectWithKeyPath(from, "notes", to, "notes");
  bindWithBlock(from, "notes", [&](auto& notes) { events += notes->description()->utf8(); });
  // Edits made through this proxy are announced as changes of the property, so the block sees the
  // whole list after each step and not just the final one.
  auto notes = from->mutableArrayValueForKey("notes");
  notes->addObject("a");
  notes->addObject("b");
  notes->removeObjectAtIndex(0);
  EXPECT_TRUE(equal(to->notes(), arrayOf("b")));
  EXPECT_EQ(events, "(a)(a, b)(b)");
}

TEST(Binding, ObservesNotificationsAndCollections) {
  Context context;
  auto reader = make<BoundReader>(), other = make<BoundReader>();
  std::string events;
  auto note = [&](auto& n) { events += n->name()->utf8(); };
  bindNotificationNamesWithBlock(arrayOf("a", "b"), note);
  bindNotificationNameObjectWithBlock("c", reader, note);
  bindNotificationNameTargetAction("d", reader, "note:");
  post("a");
  // The binding for "a" and "b" names no sender and so accepts this one, while "c" is accepted
  // from the reader alone.
  post("b", other);
  post("c", other);
  post("c", reader);
  post("d");
  EXPECT_EQ(events, "abc");
  EXPECT_FALSE(reader->recorded.empty());

  auto films = make<QWArrayCollection>(arrayOf("x", "y"));
  std::string changes;
  auto change = [&](int64_t event, auto& objects, auto& indexes) {
    changes += format("%ld%@%@;", event, objects, indexes)->utf8();
  };
  bindEventExecuteBlockImmediatlyWithBlock(films, QWCollectionBindingEvent::removal, true, change);
  films->addObject("z");
  films->removeObjectAtIndex(0);
  // The immediate run reports the present content as event 1 with all its indexes, although the
  // binding asks for removals. Adding "z" is then passed over, and removing "x" arrives as event 2
  // with the index it had.
  EXPECT_EQ(changes, "1(x, y){0-1};2(x){0};");
}

TEST(BindingContext, OwnsTheBindingsThatAreCreatedInIt) {
  EXPECT_TRUE(equal(currentBindingContext(), QWBindingsNoContext));
  EXPECT_EQ(currentBindingContextOptions(), 17);
  auto reader = make<BoundReader>();
  int runs = 0;
  auto bind = [&] { bindWithBlock(reader, "title", [&](auto&) { ++runs; }); };
  beginBindingsContextOptions("A", QWBindingsContextWaitUntilDone);
  beginBindingsContext("B");
  bind();
  // The inner context starts from the default options and does not inherit the 16 of the outer
  // one, which is back in force as soon as the inner one ends.
  EXPECT_EQ(currentBindingContextOptions(), 17);
  endBindingsContext();
  EXPECT_EQ(currentBindingContextOptions(), 16);
  bind();
  endBindingsContext();
  EXPECT_THROW(endBindingsContext(), NSException);
  reader->setTitle("a");
  EXPECT_EQ(runs, 2);

  auto before = idleBinderCount("QWDataBlockBinder");
  beginBindingsContextPolicy("B", QWBindingsContextPolicyRemovePreviousBindings);
  // Binders are kept for reuse. Removing the old binding of "B" adds one to the pool, and the next
  // bind takes it out again, so the count returns to its earlier value.
  EXPECT_EQ(idleBinderCount("QWDataBlockBinder"), before + 1);
  bind();
  EXPECT_EQ(idleBinderCount("QWDataBlockBinder"), before);
  endBindingsContext();
  removeAllBindingsForContext("A");
  removeAllBindingsForContext("B");
  reader->setTitle("b");
  EXPECT_EQ(runs, 2);
  EXPECT_EQ(bindingCount(), 0u);

  sharedInstance<QWConfiguration>()->setAssertForBindingsOutOfContext(true);
  EXPECT_THROW(bind(), NSException);
  // The configuration is shared by the process, so the one that was changed is put away and does
  // not reach the tests that follow.
  setSharedInstance(QWConfiguration::theClass(), nullptr);
}

TEST(BindingContext, EndsWithItsObject) {
  auto film = make<BoundReader>();
  auto screen = make<BoundReader>();
  // Clearing an object that has never had a context must do no harm.
  clearBindingsContext(screen);
  int runs = 0;
  auto open = [&] {
    beginBindingsContextByRemovingPreviousBindings(screen);
    bindWithBlock(film, "title", [&](auto&) { ++runs; });
    bindNotificationNameWithBlock("a", [&](auto&) { ++runs; });
    endBindingsContext();
  };
  open();
  open();  // replaces the first bindings
  film->setTitle("a");
  EXPECT_EQ(runs, 1);
  clearBindingsContext(screen);
  film->setTitle("b");
  EXPECT_EQ(runs, 1);
  EXPECT_FALSE(weakRefBindingsContext(screen));

  open();
  EXPECT_TRUE(weakRefBindingsContext(screen));
  // The film is still alive, so it is the loss of the screen that ends both the property binding
  // and the notification binding.
  screen = nullptr;
  film->setTitle("c");
  post("a");
  EXPECT_EQ(runs, 1);
  EXPECT_EQ(bindingCount(), 0u);
}

TEST(Binding, EndsWithItsObjects) {
  Context context;
  auto film = make<BoundReader>(), reader = make<BoundReader>(), sender = make<BoundReader>();
  bindTargetAction(film, "title", reader, "note:");
  bindNotificationNameTargetAction("a", reader, "note:");
  bindNotificationNameObjectWithBlock("b", sender, [&](auto&) { film->setPage(9); });
  reader = nullptr;
  sender = nullptr;
  EXPECT_EQ(bindingCount(), 0u);
  film->setTitle("x");
  post("a");
  post("b");
  EXPECT_EQ(film->page(), 0);

  // Destroying a block may create a binding in the same context.
  auto last = make<BoundReader>();
  auto binding = make<BindsWhenDestroyed>();
  binding->film = film;
  // The block takes over the last reference to the object. Releasing the observed reader destroys
  // the block, which runs dealloc and creates a new binding from page to title; the "3" shows that
  // this binding survived the removal that caused it.
  bindWithBlock(last, "title", [binding = std::move(binding)](auto&) {});
  last = nullptr;
  film->setPage(3);
  EXPECT_TRUE(equal(film->title(), "3"));

  // A block may end its own binding and create another one.
  std::string events;
  // A short text could be stored inside the block itself. A long one has memory of its own, so
  // using it after the binding was removed reads freed memory unless the running block is kept
  // alive until it returns.
  auto word = std::string("a text that is too long to be kept in place");
  bindWithBlock(film, "title", [&, word](auto&) {
    removeAllBindingsForContext("test");
    bindWithBlock(film, "page", [&](auto& page) { events += page->description()->utf8(); });
    events += word;
  });
  film->setTitle("y");
  film->setPage(1);
  EXPECT_EQ(events, word + "1");
}

TEST(Binding, EndsOnTheMainThread) {
  SteppedClock clock;
  Context context;
  auto film = make<BoundReader>(), reader = make<BoundReader>(), other = make<BoundReader>();
  bindWithBlock(film, "title", [](auto&) {});
  bindTargetAction(other, "title", reader, "note:");
  std::thread([film = std::move(film), reader = std::move(reader)] {}).join();
  // The objects were released on another thread, and what is left of their bindings waits for the
  // main thread. Until then, a change that would call the released reader must be harmless.
  EXPECT_EQ(bindingCount(), 1u);
  other->setTitle("x");
  clock.step();
  EXPECT_EQ(bindingCount(), 0u);

  film = make<BoundReader>();
  bindWithBlock(film, "title", [](auto&) {});
  std::thread([film = std::move(film)] {}).join();
  removeAllBindingsForContext("test");
  int runs = 0;
  bindWithBlock(other, "title", [&](auto&) { ++runs; });  // the same binder is in use again
  // Now the clean-up left by the other thread runs. It was meant for the binding that has been
  // removed since, and must not end the new one that uses the same binder.
  clock.step();
  other->setTitle("y");
  EXPECT_EQ(runs, 1);
}

// The last reference to a record or a screen may be released on any thread.
TEST(BindingContext, IsClearedOnTheMainThread) {
  SteppedClock clock;
  struct DestructionObserver {  // records on which thread a block is destroyed
    explicit DestructionObserver(bool& wasOnMainThread) : wasOnMainThread(wasOnMainThread) {}
    ~DestructionObserver() { wasOnMainThread = NSThread::isMainThread(); }
    bool& wasOnMainThread;
  };
  auto film = make<BoundReader>(), screen = make<BoundReader>();
  bool wasOnMainThread = false;
  int runs = 0;
  {
    QWBindingsContext context(screen);
    // A block may be copied, and the copies share one observer, so the thread is recorded when the
    // last copy is destroyed and not for each temporary one.
    bindWithBlock(film, "title",
                  [&, observer = std::make_shared<DestructionObserver>(wasOnMainThread)](auto&) { ++runs; });
  }
  film->setTitle("a");
  EXPECT_EQ(runs, 1);
  std::thread([screen = std::move(screen)] {}).join();
  film->setTitle("b");  // the block may still use the screen that was released
  EXPECT_EQ(runs, 1);
  clock.step();
  EXPECT_TRUE(wasOnMainThread);
  EXPECT_EQ(bindingCount(), 0u);
}

TEST(BindingContext, ReusesEachBinderOnce) {
  auto film = make<BoundReader>(), watched = make<BoundReader>();
  auto ending = make<BindsWhenDestroyed>();
  ending->film = film;
  {
    QWBindingsContext context("test");
    auto last = watched;
    // Destroying the first block creates a binding in the same context, and then releases what the second one observes.
    bindWithBlock(film, "title", [last = std::move(last), ending = std::move(ending)](auto&) {});
    // The exchange leaves the first block with the last reference to the observed object. Removing
    // the first binding therefore ends the second one too, while the manager is still going
    // through the same context.
    bindWithBlock(std::exchange(watched, nullptr), "title", [](auto&) {});
  }
  removeAllBindingsForContext("test");
  int runs = 0;
  {
    QWBindingsContext context("test");
    for (int i = 0; i < 3; ++i) bindWithBlock(film, "title", [&](auto&) { ++runs; });
  }
  film->setTitle("x");
  // If a binder had been put into the pool twice, two of these bindings would share it and fewer
  // than three blocks would run.
  EXPECT_EQ(runs, 3);
  removeAllBindingsForContext("test");
}

TEST(BindingContext, CanBeIdentifiedByAValue) {
  auto film = make<BoundReader>(), screen = make<BoundReader>();
  int runs = 0;
  for (int i = 0; i < 2; ++i) {
    // Both rounds create a new value object for the same screen. They must count as the same
    // context, so the second round replaces the binding of the first and one change gives one run.
    QWBindingsContext context(NSValue::valueWithNonretainedObject(screen));
    bindWithBlock(film, "title", [&](auto&) { ++runs; });
  }
  film->setTitle("a");
  EXPECT_EQ(runs, 1);
  removeAllBindingsForContext(NSValue::valueWithNonretainedObject(screen));
  EXPECT_EQ(bindingCount(), 0u);
}

TEST(BindingContext, IsReportedIfItIsNotEnded) {
  SteppedClock clock;
  Log log;
  NSRunLoop::mainRunLoop()->performBlock([] { beginBindingsContext("left open"); });
  clock.step();
  EXPECT_TRUE(log.has("A binding context was begun and never ended: left open"));
  EXPECT_TRUE(equal(currentBindingContext(), QWBindingsNoContext));
}

TEST(BindingContext, IsReportedAtTheEndOfTheProgram) {
  auto leave = [] {
    // A death test matches what the child process writes to stderr, so the log is sent there.
    logSink = [](auto& line) { fprintf(stderr, "<%s>", line.c_str()); };
    beginBindingsContext("ended");
    endBindingsContext();
    QWBindingsContext scope("scope");
    beginBindingsContext("left open");
    // Calling exit does not destroy local variables, so the context held by scope is still open
    // when the program ends. The pattern below requires the report about "left open" to be the
    // last output.
    exit(0);
  };
  // This style runs the test program anew for the child, which does not depend on the threads and
  // state of the parent.
  testing::FLAGS_gtest_death_test_style = "threadsafe";
  EXPECT_EXIT(leave(), testing::ExitedWithCode(0), "(^|\n)<A binding context was begun and never ended: left open>$");
}

TEST(Binding, LogsUnknownPropertiesAndActions) {
  Context context;
  auto film = make<BoundReader>(), other = make<BoundReader>();
  Log log;
  bindWithBlock(film, "titel", [](auto&) {});
  bindToObjectWithKeyPath(film, "title", other, "txt");
  bindTargetAction(film, "title", other, "tell:");
  for (auto line :
       {"BoundReader is observed for titel", "BoundReader is bound to txt", "BoundReader is bound to tell:"})
    EXPECT_TRUE(log.has(line)) << line;
}

TEST(Binding, IgnoresMissingObjects) {
  Context context;
  int runs = 0;
  // With a null object not even the immediate run takes place.
  bindExecuteBlockImmediatlyWithBlock(Object(), "title", true, [&](auto&) { ++runs; });
  bindPropertyChangeWithBlock(nullptr, [&](auto&, auto&) { ++runs; });
  bindEventExecuteBlockImmediatlyWithBlock(Ref<UIControl>(), UIControlEventTouchUpInside, true, [&] { ++runs; });
  bindEventExecuteBlockImmediatlyWithBlock(Ref<QWCollection>(), QWCollectionBindingEvent::all, true,
                                           [&](auto, auto&, auto&) { ++runs; });
  EXPECT_EQ(runs, 0);
  EXPECT_EQ(bindingCount(), 0u);
}
TEST(Binding, RunsOnTheThreadThatItsContextChooses) {
  SteppedClock clock;
  auto reader = make<BoundReader>();
  std::string events;
  auto bindAndChange = [&](int64_t options, bool onOtherThread) {
    Context context(options);
    bindWithBlock(reader, "page", [&](auto&) { events += NSThread::isMainThread() ? "main " : "there "; });
    auto change = [&] {
      reader->setPage(1);
      events += "changed ";
      // Gives the run loop of the current thread one chance to deliver what was put off, so
      // "changed" comes first in the text if the change did not wait.
      NSRunLoop::currentRunLoop()->runFor(0);
    };
    if (!onOtherThread) {
      change();
    } else {
      std::thread thread([&] {
        change();
        NSRunLoop::mainRunLoop()->stop();
      });
      // The main run loop has to work while the other thread makes its change. With 17 that thread
      // waits for a block on the main thread, and joining it right away would leave each waiting
      // for the other.
      NSRunLoop::mainRunLoop()->run();
      thread.join();
      clock.step();
    }
    return std::exchange(events, {});
  };
  EXPECT_EQ(bindAndChange(17, false), "main changed ");
  EXPECT_EQ(bindAndChange(17, true), "main changed ");
  EXPECT_EQ(bindAndChange(16, true), "there changed ");
  EXPECT_EQ(bindAndChange(0, true), "changed there ");
  // Without the flag to wait, delivery is put off even when the change is already made on the main
  // thread.
  EXPECT_EQ(bindAndChange(1, false), "changed main ");

  {
    Context context(QWBindingsContextPerformOnMainThread);
    bindWithBlock(reader, "page", [&](auto&) { events += "too late"; });
    reader->setPage(2);
  }
  Context context;
  bindWithBlock(reader, "page", [&](auto&) { events += "not for this one"; });  // uses the same binder again
  // The change to 2 is still waiting when its context is removed. Delivering it now must call
  // neither the block that is gone nor the new one, which was bound after the change.
  clock.step();
  EXPECT_EQ(events, "");
}

TEST(Binding, ObservesControls) {
  Context context;
  auto control = make<UIControl>();
  auto reader = make<BoundReader>();
  int taps = 0;
  bindEventExecuteBlockImmediatlyWithBlock(control, UIControlEventTouchUpInside, true, [&] { ++taps; });
  bindEventTargetAction(control, UIControlEventValueChanged, reader, "read");
  control->sendActionsForControlEvents(UIControlEventTouchUpInside);
  control->sendActionsForControlEvents(UIControlEventValueChanged);
  // One of the two is the immediate run, the other is the event.
  EXPECT_EQ(taps, 2);
  EXPECT_EQ(reader->page(), 1);
  reader = nullptr;
  control->sendActionsForControlEvents(UIControlEventValueChanged);
  // The target that belonged to the reader has been taken off the control, and the one that counts
  // taps remains.
  EXPECT_EQ(control->allTargets()->count(), 1u);
  control = nullptr;
  EXPECT_EQ(bindingCount(), 0u);
}

// Covers the way from a page of a feed source to a text on the screen. All bindings must end when the screen is
// destroyed.
TEST(Binding, ShowsTheNewestRecordOnTheScreen) {
  auto source = make<QWFeedSource>();
  auto films = make<QWArrayCollection>(source);
  auto filmsWithTitle = make<QWFilteredCollection>(
      films, NSPredicate::predicateWithBlock([](auto& film) { return bool(as<BoundReader>(film)->title()); }));
  auto film = [](const char* title) {
    auto film = make<BoundReader>();
    film->setTitle(title);
    return film;
  };
  {
    auto screen = make<UIView>();
    auto label = make<UILabel>();
    screen->addSubview(label);
    Weak<UIView> weakScreen = screen;

    beginBindingsContextByRemovingPreviousBindings(screen);
    // The label is held weakly, so the block does not keep it alive after the screen has gone.
    bindEventWithBlock(filmsWithTitle, QWCollectionBindingEvent::insertion,
                       [label = Weak<UILabel>(label)](auto, auto& all, auto&) {
                         // A separate context holds the binding to the newest record. Removing the
                         // previous one first ensures that a later change to an older record can't
                         // overwrite the label.
                         beginBindingsContextPolicy("newest", QWBindingsContextPolicyRemovePreviousBindings);
                         bindToObjectWithKeyPath(all->lastObject(), "title", label.get(), "text");
                         endBindingsContext();
                       });
    endBindingsContext();

    filmsWithTitle->fetchRange({0, 2});
    source->addItems(arrayOf(film("Alba"), film(nullptr)));
    // The record without a title does not pass the filter, so the last inserted object is "Alba"
    // although it was not the last one added.
    EXPECT_TRUE(equal(label->text(), "Alba"));
    filmsWithTitle->fetchRange({0, 4});
    auto newest = film("Notte");
    source->addItems(arrayOf(film("Sera"), newest));
    EXPECT_TRUE(equal(label->text(), "Notte"));
    newest->setTitle("La notte");
    EXPECT_TRUE(equal(label->text(), "La notte"));

    label = nullptr;
    screen = nullptr;
    EXPECT_FALSE(weakScreen);
    // The record outlives the label, and setting its title must not touch the view that was
    // destroyed.
    newest->setTitle("gone");
  }
  EXPECT_EQ(bindingCount(), 0u);
  films->addObject(film("nobody looks"));
  // Five records were added in all, and the one without a title is filtered out. The collections
  // keep working after the screen has gone.
  EXPECT_EQ(filmsWithTitle->count(), 4);
}

TEST(BindingContext, IsSharedWhenItIsOpenedTwice) {
  auto film = make<BoundReader>(), screen = make<BoundReader>();
  int runs = 0;
  beginBindingsContextByKeepingPreviousBindings(screen);
  // Opening the context again keeps it on the stack twice, so it takes two calls to end it, and
  // the binding for "page" is created while the outer one is still open.
  beginBindingsContextByKeepingPreviousBindings(screen);
  bindWithBlock(film, "title", [&](auto&) { ++runs; });
  endBindingsContext();
  bindWithBlock(film, "page", [&](auto&) { ++runs; });
  endBindingsContext();
  clearBindingsContext(screen);
  film->setTitle("a");
  EXPECT_EQ(runs, 0);
}

}  // namespace
