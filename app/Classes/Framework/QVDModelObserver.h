// Turns changes of one of the document's lists into commands for a screen, one for each record that is inserted,
// removed or moved. First, all animations run. When the last one has ended, the commands are executed, sorted by
// position. Changes that happen meanwhile are merged into the pending commands, so that a record never has two.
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
  PROPERTY(int64_t, index, setIndex)  // in the new list; for a removal, in the old one
  PROPERTY(Object, model, setModel)
  PROPERTY(Ref<UIView>, view, setView)  // the animated view. It is removed from the screen with the command
  PROPERTY(Weak<QVDModelObserver>, modelObserver, setModelObserver)
  virtual int64_t sortIndex() const { return index(); }
  uint64_t sequenceNumber = 0;  // sorts commands with the same index by age

  // Runs the screen's animation block, which must call animationEnded or the function returned by animationCompletion
  // at the end. If animationCompletion was called several times, the last of these functions ends the animation.
  virtual void lanchAnimation();
  virtual void updateSubControllers();
  void animationEnded();
  std::function<void(bool finished)> animationCompletion();
  bool isMoving() const { return openCompletions_ > 0; }  // a function of animationCompletion is still to be called
  void animationDidStopFinished(const Object& animation, bool finished);
  void animationDidStopFinishedContext(const Object& name, const Ref<NSNumber>& finished, const Object& context);
  OPERATION("animationDidStop:finished:", animationDidStopFinished)
  OPERATION("animationDidStop:finished:context:", animationDidStopFinishedContext)

  void removeAnimatedView();
  // True once the old slot of a removed or moved record has been cleared. The next command for the record copies the
  // value, so that the slot isn't cleared twice.
  PROPERTY(bool, hasClearedOldSlot, setHasClearedOldSlot)

 private:
  int openCompletions_ = 0;  // functions of animationCompletion that are still to be called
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
  PROPERTY(int64_t, initialIndex, setInitialIndex)  // before the record's first move
  int64_t sortIndex() const override { return initialIndex(); }
  void lanchAnimation() override;
  void updateSubControllers() override;
};

class QVDModelObserver : public NSObject {
  OBJECT(QVDModelObserver, NSObject)
  void init() override {}
  void init(const Ref<QVDDocumentProtocol>& document, const String& key);
  void setDataSource(const Ref<QWFeedSource>& source);  // observes the source's list; null stops observing
  void dealloc() override;
  PROPERTY(Ref<QVDDocumentProtocol>, document, setDocument)
  PROPERTY(String, objectsKey, setObjectsKey)

  using Block = std::function<void(const Ref<QVDModelObserver>&)>;
  using CommandBlock = std::function<void(const Ref<QVDModelObserverCommand>&)>;
  PROPERTY(Block, preChangeNotificationBlock,
           setPreChangeNotificationBlock)  // before the commands of a change are created
  PROPERTY(Block, postChangeNotificationBlock, setPostChangeNotificationBlock)  // after all commands have been executed
  PROPERTY(Block, clearAllBlock, setClearAllBlock)  // instead of commands, when the list becomes empty
  // Optional animations, which run before the commands are executed.
  PROPERTY(CommandBlock, insertAnimationBlock, setInsertAnimationBlock)
  PROPERTY(CommandBlock, removeAnimationBlock, setRemoveAnimationBlock)
  PROPERTY(CommandBlock, moveAnimationBlock, setMoveAnimationBlock)
  PROPERTY(CommandBlock, insertBlock, setInsertBlock)
  PROPERTY(CommandBlock, removeBlock, setRemoveBlock)
  PROPERTY(CommandBlock, moveBlock, setMoveBlock)

  void executeNow();  // doesn't wait for animations
  void observeValueForKeyPathOfObjectChangeContext(Key keyPath, const Object& object, const NSKeyValueChange& change,
                                                   const void* context) override;

  // Create a command for the change of a record, or merge the change into the record's pending command.
  void insertModelAtIndex(const Object& model, int64_t index);
  void removeModelAtIndex(const Object& model, int64_t index);
  void moveModelFromIndexToIndex(const Object& model, int64_t from, int64_t to);
  void removeCommandForModel(const Object& model);  // called when the animation has ended
  bool isPending(const QVDModelObserverCommand& command) const;

 private:
  enum class State { Animating, Executing, Building, Idle };
  using Command = Ref<QVDModelObserverCommand>;
  using Commands = std::map<const NSObject*, Command>;  // by record, which the command retains

  void startObserving(const Ref<QVDDocumentProtocol>& document, const String& key);
  void stopObserving();
  void removeModels(const IndexSet& indexes, const Array& models);
  void insertModels(const IndexSet& indexes, const Array& models);
  void updateListCopy(const NSKeyValueChange& change);
  void discardCommands();
  void startAnimatingChanges();
  void executeReadyCommands();
  void setPendingCommand(const Object& model, const Command& command, int64_t index, const Ref<UIView>& view = nullptr);
  Command pendingCommand(const Object& model) const;
  static std::vector<Command> sortedCommands(const Commands& commands);

  Ref<NSMutableArray> listCopy_;  // a copy that includes the change being reported
  State state_ = State::Idle;
  uint64_t commandCount_ = 0;
  Commands pendingCommands_;
  Commands readyCommands_;  // pending commands whose animation has ended
};
