// Takes a snapshot of a controller that isn't on the screen, in any size. It retains itself until the snapshot has been
// taken.
//
//   make<QWSnapshotController>()->snapshotViewControllerSizeCompletion(film, {320, 480}, [=](auto& image) { ... });
#pragma once
#include "platform/Graphics/UIImage.h"
#include "platform/UIKit/Controllers/UIViewController.h"

// For controllers whose content is loaded later: set `requiersDelayBeforeSnapshot`, and call `readyForSnapshot` when
// the content is complete.
inline constexpr Attached<bool> requiersDelayBeforeSnapshot{"requiersDelayBeforeSnapshot"};
void readyForSnapshot(UIViewController& controller);
inline constexpr Attached<std::function<void()>> readyForSnapshotBlock{
    "readyForSnapshotBlock"};  // set while a snapshot waits for the content

class QWSnapshotController : public NSObject {
  OBJECT(QWSnapshotController, NSObject)
  using Completion = std::function<void(const Ref<UIImage>&)>;
  using Delay = std::function<void(const std::function<void()>& ready)>;
  static Ref<QWSnapshotController> snapshotController() { return make<QWSnapshotController>(); }

  void snapshotViewControllerSizeCompletion(const Ref<UIViewController>& controller, CGSize size,
                                            const Completion& completion);
  // `delay` receives a function that it has to call when the snapshot can be taken. Without `delay`, the snapshot is
  // taken at once.
  void snapshotViewControllerSizeDelayCompletion(const Ref<UIViewController>& controller, CGSize size,
                                                 const Delay& delay, const Completion& completion);
  void startWithSize(CGSize size);
  void endSnapshot();
  void readyForSnapshot() { endSnapshot(); }

  PROPERTY(Ref<UIWindow>, offscreenWindow, setOffscreenWindow)
  PROPERTY(Completion, completion, setCompletion)
  PROPERTY(Ref<QWSnapshotController>, selfRetain, setSelfRetain)
  PROPERTY(Ref<UIViewController>, viewController, setViewController)
};
