#include "framework/Classes/UI/Public/Controllers/Snapshots/QWSnapshotController.h"

#include "framework/Classes/UI/Public/Controllers/Snapshots/Snapshot.h"
#include "platform/UIKit/Views/UIWindow.h"

IMPLEMENT(QWSnapshotController)

void readyForSnapshot(UIViewController& controller) {
  if (auto block = readyForSnapshotBlock(controller)) block();
}
[[maybe_unused]] static const bool extended =
    UIViewController::theClass().extend({operation<readyForSnapshot>("readyForSnapshot"),
                                         property<requiersDelayBeforeSnapshot>(), property<readyForSnapshotBlock>()});

void QWSnapshotController::snapshotViewControllerSizeCompletion(const Ref<UIViewController>& controller, CGSize size,
                                                                const Completion& completion) {
  if (!requiersDelayBeforeSnapshot(*controller))
    return snapshotViewControllerSizeDelayCompletion(controller, size, nullptr, completion);
  snapshotViewControllerSizeDelayCompletion(
      controller, size, [=](auto& ready) { readyForSnapshotBlock.set(*controller, ready); },
      [=](const Ref<UIImage>& image) {
        readyForSnapshotBlock.set(*controller, nullptr);
        if (completion) completion(image);
      });
}
void QWSnapshotController::snapshotViewControllerSizeDelayCompletion(const Ref<UIViewController>& controller,
                                                                     CGSize size, const Delay& delay,
                                                                     const Completion& completion) {
  setViewController(controller);
  setCompletion(completion);
  startWithSize(size);
  controller->view()->layoutSubviews();
  delay ? delay([self = Ref<QWSnapshotController>(this)] { self->endSnapshot(); }) : endSnapshot();
}

void QWSnapshotController::startWithSize(CGSize size) {
  setSelfRetain(this);
  setOffscreenWindow(make<UIWindow>(CGRect{{}, size}));
  auto controller = viewController();
  controller->view()->setFrame(offscreenWindow()->bounds());
  controller->viewWillAppear(false);
  offscreenWindow()->addSubview(controller->view());
  controller->viewDidAppear(false);
}
void QWSnapshotController::endSnapshot() {
  auto controller = viewController();
  if (!controller) return;  // the snapshot has been taken already
  Ref<QWSnapshotController> self = this;
  auto image = snapshot(*controller->view());
  if (auto block = completion()) block(image);
  controller->viewWillDisappear(false);
  controller->viewDidDisappear(false);
  setOffscreenWindow(nullptr);
  setViewController(nullptr);
  setCompletion(nullptr);
  setSelfRetain(nullptr);
}
