#include "app/Classes/Framework/QVDModelObserver.h"

#include <algorithm>

#include "app/Classes/Framework/QWFeedSource+QVD.h"
#include "platform/CoreAnimation/CALayer.h"
#include "platform/Runtime/Log.h"

IMPLEMENT(QVDModelObserver)

// ---- the list

void QVDModelObserver::init(const Ref<QVDDocumentProtocol>& document, const String& key) {
  startObserving(document, key);
}
void QVDModelObserver::setDataSource(const Ref<QWFeedSource>& source) {
  stopObserving();
  source ? startObserving(feedDocument(*source), ::objectsKey(*source)) : startObserving(nullptr, nullptr);
}
void QVDModelObserver::dealloc() {
  stopObserving();
  super::dealloc();
}
void QVDModelObserver::startObserving(const Ref<QVDDocumentProtocol>& document, const String& key) {
  setDocument(document);
  setObjectsKey(key);
  if (!document) return;
  document->addObserverForKey(this, key);
  document->retainObjectsForKey(key);
  listCopy_ = as<NSMutableArray>(document->objectsForKey(key)->mutableCopy());
}
// Stops observing before the release, which may remove the list. That must not look like a removal of its records.
void QVDModelObserver::stopObserving() {
  auto document = this->document();
  if (!document) return;
  document->removeObserverForKey(this, objectsKey());
  document->releaseObjectsForKey(objectsKey());
}

// ---- changes of the list

static void run(QVDModelObserver::Block block, QVDModelObserver& observer) {
  if (block) block(&observer);
}

void QVDModelObserver::observeValueForKeyPathOfObjectChangeContext(Key, const Object&, const NSKeyValueChange& change,
                                                                   const void*) {
  run(preChangeNotificationBlock(), *this);
  updateListCopy(change);
  bool removes = change.kind() == NSKeyValueChangeRemoval;
  if (removes && !listCopy_->count() && clearAllBlock()) {
    discardCommands();
    run(clearAllBlock(), *this);
    return run(postChangeNotificationBlock(), *this);
  }
  if (removes) removeModels(change.indexes(), as<NSArray>(change.oldValue()));
  if (change.kind() == NSKeyValueChangeInsertion) insertModels(change.indexes(), as<NSArray>(change.newValue()));
  startAnimatingChanges();
}
// Applies the reported change to a copy of the list. The document's own list may already contain later changes, which
// are reported next.
void QVDModelObserver::updateListCopy(const NSKeyValueChange& change) {
  if (change.kind() == NSKeyValueChangeInsertion)
    listCopy_->insertObjectsAtIndexes(as<NSArray>(change.newValue()), change.indexes());
  else if (change.kind() == NSKeyValueChangeRemoval)
    listCopy_->removeObjectsAtIndexes(change.indexes());
  else
    listCopy_ = as<NSMutableArray>(document()->objectsForKey(objectsKey())->mutableCopy());
}
void QVDModelObserver::discardCommands() {
  for (auto& [model, command] : std::exchange(pendingCommands_, {})) command->removeAnimatedView();
  readyCommands_.clear();
  state_ = State::Idle;
}

// The records between two removed ones move up by the number of records that were removed before them.
void QVDModelObserver::removeModels(const IndexSet& indexes, const Array& models) {
  state_ = State::Building;
  std::vector<int64_t> removed(indexes->begin(), indexes->end());
  for (size_t k = 0; k < removed.size(); ++k) {
    if (k >= models->count()) return assertionFailure("Problem with observer change newModels");
    removeModelAtIndex(models->objectAtIndex(k), removed[k]);
    int64_t shift = int64_t(k) + 1, end = k + 1 < removed.size() ? removed[k + 1] : int64_t(listCopy_->count()) + shift;
    for (int64_t j = removed[k] + 1; j < end; ++j)
      moveModelFromIndexToIndex(listCopy_->objectAtIndex(j - shift), j, j - shift);
  }
}
void QVDModelObserver::insertModels(const IndexSet& indexes, const Array& models) {
  state_ = State::Building;
  std::vector<int64_t> inserted(indexes->begin(), indexes->end());
  for (size_t k = 0; k < inserted.size(); ++k) {
    if (k >= models->count()) return assertionFailure("Problem with observer change newModels");
    insertModelAtIndex(models->objectAtIndex(k), inserted[k]);
    int64_t shift = int64_t(k) + 1, end = k + 1 < inserted.size() ? inserted[k + 1] : int64_t(listCopy_->count());
    for (int64_t j = inserted[k] + 1; j < end; ++j)
      moveModelFromIndexToIndex(listCopy_->objectAtIndex(j), j - shift, j);
  }
}

// ---- one command per record

QVDModelObserver::Command QVDModelObserver::pendingCommand(const Object& model) const {
  auto found = pendingCommands_.find(model.root());
  return found == pendingCommands_.end() ? Command() : found->second;
}
bool QVDModelObserver::isPending(const QVDModelObserverCommand& command) const {
  return pendingCommand(command.model()).root() == &command;
}
// Makes `command` the only command of the record. It replaces a pending one, and its animation starts from the
// beginning.
void QVDModelObserver::setPendingCommand(const Object& model, const Command& command, int64_t index,
                                         const Ref<UIView>& view) {
  command->sequenceNumber = ++commandCount_;
  command->setModel(model);
  command->setModelObserver(this);
  command->setIndex(index);
  command->setView(view);
  if (auto previous = pendingCommand(model)) {
    command->setHasClearedOldSlot(previous->hasClearedOldSlot());
    if (previous->view() == command->view())
      previous->setView(nullptr);  // the new command continues with the same view
    previous->removeAnimatedView();
  }
  pendingCommands_[model.root()] = command;
  readyCommands_.erase(model.root());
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
  auto previous = pendingCommand(model);
  if (!previous) return setPendingCommand(model, make<Insert>(), index);
  if (!is<Remove>(previous)) return assertionFailure("This should not happen");
  setPendingCommand(model, moveFrom(previous->index()), index, previous->view());
}
void QVDModelObserver::removeModelAtIndex(const Object& model, int64_t index) {
  if (!accepts(model, bool(removeBlock()), "remove")) return;
  auto previous = pendingCommand(model);
  if (is<Remove>(previous)) return assertionFailure("???");
  auto moved = as<Move>(previous);
  moved ? setPendingCommand(model, make<Remove>(), moved->initialIndex(), moved->view())
        : setPendingCommand(model, make<Remove>(), index);
}
void QVDModelObserver::moveModelFromIndexToIndex(const Object& model, int64_t from, int64_t to) {
  if (!accepts(model, bool(moveBlock()), "move")) return;
  auto previous = pendingCommand(model);
  if (!previous) return setPendingCommand(model, moveFrom(from), to);
  if (is<Remove>(previous)) return assertionFailure("This should not happend");
  previous->setIndex(to);
  readyCommands_.erase(model.root());
}

// ---- animating, then executing

std::vector<QVDModelObserver::Command> QVDModelObserver::sortedCommands(const Commands& commands) {
  std::vector<Command> all;
  for (auto& [model, command] : commands) all.push_back(command);
  auto sortKey = [](auto& command) { return std::pair(command->sortIndex(), command->sequenceNumber); };
  std::sort(all.begin(), all.end(), [&](auto& a, auto& b) { return sortKey(a) < sortKey(b); });
  return all;
}
void QVDModelObserver::startAnimatingChanges() {
  state_ = State::Animating;
  for (auto& command : sortedCommands(pendingCommands_))
    if (isPending(*command)) command->lanchAnimation();
}
void QVDModelObserver::removeCommandForModel(const Object& model) {
  auto command = pendingCommand(model);
  if (!command) return logLine("QVDModelObserver animation ended on a remove command from changeList");
  readyCommands_[model.root()] = command;
  if (readyCommands_.size() != pendingCommands_.size() || state_ != State::Animating) return;
  state_ = State::Executing;
  executeReadyCommands();
}
void QVDModelObserver::executeNow() {
  for (auto& [model, command] : pendingCommands_) command->removeAnimatedView();
  readyCommands_ = pendingCommands_;
  state_ = State::Executing;
  executeReadyCommands();
}
// If a block changes the list, this round ends. The remaining commands are then executed together with the new ones.
void QVDModelObserver::executeReadyCommands() {
  Ref<QVDModelObserver> self = this;
  for (auto& command : sortedCommands(readyCommands_)) {
    if (state_ != State::Executing) return;
    auto found = readyCommands_.find(command->model().root());
    if (found == readyCommands_.end() || found->second != command) continue;
    readyCommands_.erase(found);
    pendingCommands_.erase(command->model().root());
    command->updateSubControllers();
    if (!isPending(*command)) command->removeAnimatedView();
  }
  if (state_ != State::Executing) return;
  state_ = State::Idle;
  run(postChangeNotificationBlock(), *this);
}
