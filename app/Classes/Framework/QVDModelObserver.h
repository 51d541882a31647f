// Turns changes of one of the document's lists into commands for a screen: one for each record that comes, goes or gets
// another place. Their animations run first. When all have ended, the commands are carried out, in order of their
// places; what changes meanwhile joins them, so that no record ever has two.
//
//   observer->setMoveAnimationBlock([](auto& command) { animate...(command->animationCompletion()); });
//   observer->setMoveBlock([=](auto& command) { put(command->model(), command->index()); });
//   observer->setDataSource(source);
#pragma once
#include <map>

#include "app/Classes/Framework/QVDPersistentDocument.h"
#include "platform/UIKit/Views/UIView.h"

class QVDModelObserver;

class QVDModelObserverCommand : public NSObject {
  OBJECT(QVDModelObserverCommand, NSObject)
  void dealloc() override;
  PROPERTY(int64_t, index, setIndex)  // in the new list; of a removal, in the old one
  PROPERTY(Object, model, setModel)
  PROPERTY(Ref<UIView>, view, setView)  // moved by the animation. It leaves the screen with the command
  PROPERTY(Weak<QVDModelObserver>, modelObserver, setModelObserver)
  virtual int64_t sortIndex() const { return index(); }
  uint64_t sequenceNumber = 0;  // commands of one place keep the order in which they were made

  // The animation ends with a call of animationEnded, or of the completion that was asked for when it began. Where
  // another one has begun meanwhile, the last of them counts.
  virtual void lanchAnimation();
  virtual void updateSubControllers();
  void animationEnded();
  std::function<void(bool finished)> animationCompletion();
  bool isMoving() const { return openCompletions_ > 0; }  // by one of these completions
  void animationDidStopFinished(const Object& animation, bool finished);
  void animationDidStopFinishedContext(const Object& name, const Ref<NSNumber>& finished, const Object& context);
  OPERATION("animationDidStop:finished:", animationDidStopFinished)
  OPERATION("animationDidStop:finished:context:", animationDidStopFinishedContext)

  void removeAnimatedView();
  // The place where a removed or moved record was has been emptied: that is done once, also for the next command of it.
  PROPERTY(bool, hasLeftOldPlace, setHasLeftOldPlace)

 private:
  int openCompletions_ = 0;  // animations that have begun and are not over yet
};

class QVDModelObserverInsertCommand : public QVDModelObserverCommand {
  OBJECT(QVDModelObserverInsertCommand, QVDModelObserverCommand)
  void lanchAnimation() override;
  void updateSubControllers() override;
};
class QVDModelObserverRemoveCommand : public QVDModelObserverCommand {
  OBJECT(QVDModelObserverRemoveCommand, QVDModelObserverCommand)
  void lanchAnimation() override;
  void updateSubControllers() override;
};
class QVDModelObserverMoveCommand : public QVDModelObserverCommand {
  OBJECT(QVDModelObserverMoveCommand, QVDModelObserverCommand)
  PROPERTY(int64_t, initialIndex, setInitialIndex)  // before its first move
  int64_t sortIndex() const override { return initialIndex(); }
  void lanchAnimation() override;
  void updateSubControllers() override;
};

class QVDModelObserver : public NSObject {
  OBJECT(QVDModelObserver, NSObject)
  void init() override {}
  void init(const Ref<QVDDocumentProtocol>& document, const String& key);
  void setDataSource(const Ref<QWFeedSource>& source);  // observes its list from now on; nothing, without one
  void dealloc() override;
  PROPERTY(Ref<QVDDocumentProtocol>, document, setDocument)
  PROPERTY(String, objectsKey, setObjectsKey)

  using Block = std::function<void(const Ref<QVDModelObserver>&)>;
  using CommandBlock = std::function<void(const Ref<QVDModelObserverCommand>&)>;
  PROPERTY(Block, preChangeNotificationBlock, setPreChangeNotificationBlock)    // before the commands of each change
  PROPERTY(Block, postChangeNotificationBlock, setPostChangeNotificationBlock)  // when all have been carried out
  PROPERTY(Block, clearAllBlock, setClearAllBlock)  // the list was emptied: there are no commands
  // Without one the commands of its kind are carried out with the others.
  PROPERTY(CommandBlock, insertAnimationBlock, setInsertAnimationBlock)
  PROPERTY(CommandBlock, removeAnimationBlock, setRemoveAnimationBlock)
  PROPERTY(CommandBlock, moveAnimationBlock, setMoveAnimationBlock)
  PROPERTY(CommandBlock, insertBlock, setInsertBlock)
  PROPERTY(CommandBlock, removeBlock, setRemoveBlock)
  PROPERTY(CommandBlock, moveBlock, setMoveBlock)

  void executeNow();  // without waiting for animations
  void observeValueForKeyPathOfObjectChangeContext(Key keyPath, const Object& object, const NSKeyValueChange& change,
                                                   const void* context) override;

  // One change of one record, joined with what is pending of it.
  void insertModelAtIndex(const Object& model, int64_t index);
  void removeModelAtIndex(const Object& model, int64_t index);
  void moveModelFromIndexToIndex(const Object& model, int64_t from, int64_t to);
  void removeCommandForModel(const Object& model);  // its animation has ended
  bool isPending(const QVDModelObserverCommand& command) const;

 private:
  enum class State { Animating, Executing, Building, Idle };
  using Command = Ref<QVDModelObserverCommand>;
  using Commands = std::map<const NSObject*, Command>;  // by their records, which they keep

  void startObserving(const Ref<QVDDocumentProtocol>& document, const String& key);
  void stopObserving();
  void removeModels(const IndexSet& indexes, const Array& models);
  void insertModels(const IndexSet& indexes, const Array& models);
  void updateListCopy(const NSKeyValueChange& change);
  void discardCommands();
  void startAnimations();
  void executeReadyCommands();
  void registerCommand(const Object& model, const Command& command, int64_t index, const Ref<UIView>& view = nullptr);
  Command pendingCommand(const Object& model) const;
  static std::vector<Command> sortedCommands(const Commands& commands);

  Ref<NSMutableArray> listCopy_;  // as it is after the change that is being told
  State state_ = State::Idle;
  uint64_t commandCount_ = 0;
  Commands pendingCommands_;  // made and not yet carried out
  Commands readyCommands_;    // those of them whose animation has ended
};
