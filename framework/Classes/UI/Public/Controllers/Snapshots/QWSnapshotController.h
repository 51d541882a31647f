// Takes a picture of a screen that isn't shown, in any size. It keeps itself until the picture is there.
//
//   make<QWSnapshotController>()->snapshotViewControllerSizeCompletion(film, {320, 480}, [=](auto& image) { ... });
#pragma once
#include "platform/Graphics/UIImage.h"
#include "platform/UIKit/Controllers/UIViewController.h"

// For a screen whose content comes late: it calls the second one when that is there.
inline constexpr Attached<bool> requiersDelayBeforeSnapshot{"requiersDelayBeforeSnapshot"};
void readyForSnapshot(UIViewController& controller);
inline constexpr Attached<std::function<void()>> readyForSnapshotBlock{"readyForSnapshotBlock"};  // somebody waits

class QWSnapshotController : public NSObject {
  OBJECT(QWSnapshotController, NSObject)
  using Completion = std::function<void(const Ref<UIImage>&)>;
  using Delay = std::function<void(const std::function<void()>& ready)>;
  static Ref<QWSnapshotController> snapshotController() { return make<QWSnapshotController>(); }

  void snapshotViewControllerSizeCompletion(const Ref<UIViewController>& controller, CGSize size,
                                            const Completion& taken);
  // The delay gets what it is to call when the picture may be taken. Without one that is at once.
  void snapshotViewControllerSizeDelayCompletion(const Ref<UIViewController>& controller, CGSize size,
                                                 const Delay& delay, const Completion& taken);
  void startWithSize(CGSize size);
  void endSnapshot();
  void readyForSnapshot() { endSnapshot(); }

  PROPERTY(Ref<UIWindow>, offscreenWindow, setOffscreenWindow)
  PROPERTY(Completion, completion, setCompletion)
  PROPERTY(Ref<QWSnapshotController>, selfRetain, setSelfRetain)
  PROPERTY(Ref<UIViewController>, viewController, setViewController)
};
