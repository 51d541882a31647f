// The actions that a list item offers when its content is swiped aside. They are shown as buttons, in one group for
// each side.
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
  QWSwipableCollectionCellActionAnimationStyleSwipeContentLeft,  // moves the content out of the view
  QWSwipableCollectionCellActionAnimationStyleSwipeContentRight,
  QWSwipableCollectionCellActionAnimationStyleBoundAndHighlight
};
enum QWSwipableCollectionCellActionGroupStyle : int32_t {
  QWSwipableCollectionCellActionGroupStyleReveal,  // shows all buttons side by side, to be tapped
  // Shows one button, which depends on how far the content is dragged. Lifting the finger runs its action.
  QWSwipableCollectionCellActionGroupStyleSingle
};

namespace swiping {
constexpr double animationDuration = 0.25, bounceVsDistanceRatio = 0.1;
}

class QWSwipableCollectionCellAction : public NSObject {
  OBJECT(QWSwipableCollectionCellAction, NSObject)
  using Action = std::function<void()>;
  using Appearance = std::function<void(const Ref<UIButton>&)>;
  // Plays an animation and calls `completion` at its end. Meanwhile, the item can't be swiped or selected.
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

  PROPERTY(String, name, setName)  // also identifies the button, so the names of the actions on one side must differ
  PROPERTY(bool, enabled, setEnabled)  // the button of a disabled action is hidden
  PROPERTY(Action, action, setAction)
  PROPERTY(Appearance, setupActionViewAppearance, setSetupActionViewAppearance)
  PROPERTY(Animation, actionAnimation, setActionAnimation)  // plays before the action runs
  void setAnimationStyle(Style style);                      // sets a predefined animation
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
  PROPERTY(Array, actions, setActions)  // from left to right; in the single style, a drag reaches the first one first
  PROPERTY(Appearance, setupActionGroupViewAppearance, setSetupActionGroupViewAppearance)
};
