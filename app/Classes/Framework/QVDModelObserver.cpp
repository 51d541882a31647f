#include "app/Classes/Framework/QVDModelObserver.h"

#include <algorithm>

#include "app/Classes/Framework/QWFeedSource+QVD.h"
#include "platform/CoreAnimation/CALayer.h"
#include "platform/Runtime/Log.h"

IMPLEMENT(QVDModelObserver)

// ---- the list

void QVDModelObserver::init(const Ref<QVDDocumentProtocol>& document, const String& key) { attach(document, key); }
void QVDModelObserver::setDataSource(const Ref<QWFeedSource>& source) {
  detach();
  source ? attach(feedDocument(*source), ::objectsKey(*source)) : attach(nullptr, nullptr);
}
void QVDModelObserver::dealloc() {
  detach();
  super::dealloc();
}
void QVDModelObserver::attach(const Ref<QVDDocumentProtocol>& document, const String& key) {
  setDocument(document);
  setObjectsKey(key);
  if (!document) return;
  document->addObserverForKey(this, key);
  document->retainObjectsForKey(key);
  list_ = as<NSMutableArray>(document->objectsForKey(key)->mutableCopy());
}
// The list may go with the hold on it, which is no change of what it shows.
void QVDModelObserver::detach() {
  auto document = this->document();
  if (!document) return;
  document->removeObserverForKey(this, objectsKey());
  document->releaseObjectsForKey(objectsKey());
}

// ---- what changes

static void run(QVDModelObserver::Block block, QVDModelObserver& observer) {
  if (block) block(&observer);
}

void QVDModelObserver::observeValueForKeyPathOfObjectChangeContext(Key, const Object&, const NSKeyValueChange& change,
                                                                   const void*) {
  run(preChangeNotificationBlock(), *this);
  follow(change);
  bool removes = change.kind() == NSKeyValueChangeRemoval;
  if (removes && !list_->count() && clearAllBlock()) {
    clear();
    run(clearAllBlock(), *this);
    return run(postChangeNotificationBlock(), *this);
  }
  if (removes) removeModels(change.indexes(), as<NSArray>(change.oldValue()));
  if (change.kind() == NSKeyValueChangeInsertion) insertModels(change.indexes(), as<NSArray>(change.newValue()));
  launch();
}
// Another observer may have edited the document's list again by now, of which this one hears next.
void QVDModelObserver::follow(const NSKeyValueChange& change) {
  if (change.kind() == NSKeyValueChangeInsertion)
    list_->insertObjectsAtIndexes(as<NSArray>(change.newValue()), change.indexes());
  else if (change.kind() == NSKeyValueChangeRemoval)
    list_->removeObjectsAtIndexes(change.indexes());
  else
    list_ = as<NSMutableArray>(document()->objectsForKey(objectsKey())->mutableCopy());
}
void QVDModelObserver::clear() {
  for (auto& [model, command] : std::exchange(changes_, {})) command->takeViewOffScreen();
  ready_.clear();
  state_ = State::Idle;
}

// Those between two changed places follow by as many as there are before them.
void QVDModelObserver::removeModels(const IndexSet& indexes, const Array& models) {
  state_ = State::Building;
  std::vector<int64_t> gone(indexes->begin(), indexes->end());
  for (size_t k = 0; k < gone.size(); ++k) {
    if (k >= models->count()) return assertionFailure("Problem with observer change newModels");
    removeModelAtIndex(models->objectAtIndex(k), gone[k]);
    int64_t shift = int64_t(k) + 1, end = k + 1 < gone.size() ? gone[k + 1] : int64_t(list_->count()) + shift;
    for (int64_t j = gone[k] + 1; j < end; ++j)
      moveModelFromIndexToIndex(list_->objectAtIndex(j - shift), j, j - shift);
  }
}
void QVDModelObserver::insertModels(const IndexSet& indexes, const Array& models) {
  state_ = State::Building;
  std::vector<int64_t> come(indexes->begin(), indexes->end());
  for (size_t k = 0; k < come.size(); ++k) {
    if (k >= models->count()) return assertionFailure("Problem with observer change newModels");
    insertModelAtIndex(models->objectAtIndex(k), come[k]);
    int64_t shift = int64_t(k) + 1, end = k + 1 < come.size() ? come[k + 1] : int64_t(list_->count());
    for (int64_t j = come[k] + 1; j < end; ++j) moveModelFromIndexToIndex(list_->objectAtIndex(j), j - shift, j);
  }
}

// ---- one command a record

QVDModelObserver::Command QVDModelObserver::pending(const Object& model) const {
  auto found = changes_.find(model.root());
  return found == changes_.end() ? Command() : found->second;
}
bool QVDModelObserver::isPending(const QVDModelObserverCommand& command) const {
  return pending(command.model()).root() == &command;
}
// Its animation begins anew, whatever the record was doing.
void QVDModelObserver::record(const Object& model, const Command& command, int64_t index, const Ref<UIView>& view) {
  command->number = ++made_;
  command->setModel(model);
  command->setModelObserver(this);
  command->setIndex(index);
  command->setView(view);
  if (auto former = pending(model)) {
    command->setHasLeftOldPlace(former->hasLeftOldPlace());
    if (former->view() == command->view()) former->setView(nullptr);  // it goes on from where it is
    former->takeViewOffScreen();
  }
  changes_[model.root()] = command;
  ready_.erase(model.root());
}

static bool accepts(const Object& model, bool hasBlock, const char* verb) {
  auto text = std::string(verb);
  if (!model) logLine("QVDModelObserver Try to " + text + " a nil model Object. Ignoring this command");
  if (model && !hasBlock) assertionFailure("Model Observer do not implements " + text + "Block");
  return model && hasBlock;
}
template <class T>
static bool is(const Ref<QVDModelObserverCommand>& command) {
  return bool(as<T>(command));
}
using Insert = QVDModelObserverInsertCommand;
using Remove = QVDModelObserverRemoveCommand;
using Move = QVDModelObserverMoveCommand;

static Ref<Move> moveFrom(int64_t index) {
  auto command = make<Move>();
  command->setInitialIndex(index);
  return command;
}
void QVDModelObserver::insertModelAtIndex(const Object& model, int64_t index) {
  if (!accepts(model, bool(insertBlock()), "insert")) return;
  auto former = pending(model);
  if (!former) return record(model, make<Insert>(), index);
  if (!is<Remove>(former)) return assertionFailure("This should not happen");
  record(model, moveFrom(former->index()), index, former->view());
}
void QVDModelObserver::removeModelAtIndex(const Object& model, int64_t index) {
  if (!accepts(model, bool(removeBlock()), "remove")) return;
  auto former = pending(model);
  if (is<Remove>(former)) return assertionFailure("???");
  auto moved = as<Move>(former);
  moved ? record(model, make<Remove>(), moved->initialIndex(), moved->view()) : record(model, make<Remove>(), index);
}
void QVDModelObserver::moveModelFromIndexToIndex(const Object& model, int64_t from, int64_t to) {
  if (!accepts(model, bool(moveBlock()), "move")) return;
  auto former = pending(model);
  if (!former) return record(model, moveFrom(from), to);
  if (is<Remove>(former)) return assertionFailure("This should not happend");
  former->setIndex(to);
  ready_.erase(model.root());
}

// ---- animating, then carrying out

std::vector<QVDModelObserver::Command> QVDModelObserver::ordered(const Commands& commands) {
  std::vector<Command> all;
  for (auto& [model, command] : commands) all.push_back(command);
  auto place = [](auto& command) { return std::pair(command->sortIndex(), command->number); };
  std::sort(all.begin(), all.end(), [&](auto& a, auto& b) { return place(a) < place(b); });
  return all;
}
void QVDModelObserver::launch() {
  state_ = State::Animating;
  for (auto& command : ordered(changes_))
    if (isPending(*command)) command->lanchAnimation();
}
void QVDModelObserver::removeCommandForModel(const Object& model) {
  auto command = pending(model);
  if (!command) return logLine("QVDModelObserver animation ended on a remove command from changeList");
  ready_[model.root()] = command;
  if (ready_.size() != changes_.size() || state_ != State::Animating) return;
  state_ = State::Executing;
  execute();
}
void QVDModelObserver::executeNow() {
  for (auto& [model, command] : changes_) command->takeViewOffScreen();
  ready_ = changes_;
  state_ = State::Executing;
  execute();
}
// A block that changes the list begins another round; what is left joins that.
void QVDModelObserver::execute() {
  Ref<QVDModelObserver> kept = this;
  for (auto& command : ordered(ready_)) {
    if (state_ != State::Executing) return;
    auto found = ready_.find(command->model().root());
    if (found == ready_.end() || found->second != command) continue;
    ready_.erase(found);
    changes_.erase(command->model().root());
    command->updateSubControllers();
    if (!isPending(*command)) command->takeViewOffScreen();
  }
  if (state_ != State::Executing) return;
  state_ = State::Idle;
  run(postChangeNotificationBlock(), *this);
}
