// What an item offers when its content is dragged aside: named buttons, a group for each side.
//
//   auto remove = QWSwipableCollectionCellAction::actionWithNameAction("remove", [=] { films->removeObject(film); });
//   content->setRightActions(QWSwipableCollectionCellActionGroup::actionGroupWithStyleActions(
//       QWSwipableCollectionCellActionGroupStyleReveal, arrayOf(remove)));
#pragma once
#include "platform/Runtime/Values/Values.h"

class QWSwipableCollectionCellContentViewController;
class UIButton;
class UIView;

enum QWSwipableCollectionCellActionAnimationStyle : int32_t {
  QWSwipableCollectionCellActionAnimationStyleNone,
  QWSwipableCollectionCellActionAnimationStyleSwipeContentLeft,  // out of sight
  QWSwipableCollectionCellActionAnimationStyleSwipeContentRight,
  QWSwipableCollectionCellActionAnimationStyleBoundAndHighlight
};
enum QWSwipableCollectionCellActionGroupStyle : int32_t {
  QWSwipableCollectionCellActionGroupStyleReveal,  // all side by side, to be tapped
  QWSwipableCollectionCellActionGroupStyleSingle   // one, by how far the content is dragged; letting go runs it
};

namespace swiping {
constexpr double animationDuration = 0.25, bounceVsDistanceRatio = 0.1;
}

class QWSwipableCollectionCellAction : public NSObject {
  OBJECT(QWSwipableCollectionCellAction, NSObject)
  using Action = std::function<void()>;
  using Appearance = std::function<void(const Ref<UIButton>&)>;
  // Calls the last block once it is over: until then the item takes no touches.
  using Animation = std::function<void(const Ref<QWSwipableCollectionCellContentViewController>&, const Ref<UIButton>&,
                                       const std::function<void()>& completion)>;
  using Style = QWSwipableCollectionCellActionAnimationStyle;

  void init(const String& name, Style style, const Action& action);
  void init(const String& name, const Action& action) {
    init(name, QWSwipableCollectionCellActionAnimationStyleNone, action);
  }
  static Ref<QWSwipableCollectionCellAction> actionWithNameAction(const String& name, const Action& action) {
    return make<QWSwipableCollectionCellAction>(name, action);
  }
  static Ref<QWSwipableCollectionCellAction> actionWithNameAnimationStyleAction(const String& name, Style style,
                                                                                const Action& action) {
    return make<QWSwipableCollectionCellAction>(name, style, action);
  }

  PROPERTY(String, name, setName)      // of its button; another one for each action of a side
  PROPERTY(bool, enabled, setEnabled)  // else it has no button
  PROPERTY(Action, action, setAction)
  PROPERTY(Appearance, setupActionViewAppearance, setSetupActionViewAppearance)
  PROPERTY(Animation, actionAnimation, setActionAnimation)  // before the action
  void setAnimationStyle(Style style);                      // a ready-made one
  void setupSwipeContentAnimationToLeft(bool toLeft);
  void setupBoundAndHighlightAnimation();
};

class QWSwipableCollectionCellActionGroup : public NSObject {
  OBJECT(QWSwipableCollectionCellActionGroup, NSObject)
  using Style = QWSwipableCollectionCellActionGroupStyle;
  using Appearance = std::function<void(const Ref<UIView>&)>;
  void init(Style style, const Array& actions);
  static Ref<QWSwipableCollectionCellActionGroup> actionGroupWithStyleActions(Style style, const Array& actions) {
    return make<QWSwipableCollectionCellActionGroup>(style, actions);
  }

  PROPERTY(Style, style, setStyle)
  PROPERTY(Array, actions, setActions)  // from left to right; the first is the one that is reached first
  PROPERTY(Appearance, setupActionGroupViewAppearance, setSetupActionGroupViewAppearance)
};
