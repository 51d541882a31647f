#include "framework/Classes/UI/Public/Controllers/Containers/QWTabViewItem.h"

#include "framework/Classes/Bindings/Public/NSObject+QWBindingContext.h"
#include "framework/Classes/Bindings/Public/NSObject+QWBindings.h"
#include "framework/Classes/Foundation/Private/Additions/PropertyAdditions.h"
#include "platform/Runtime/Computed.h"

IMPLEMENT(QWTabViewItem)

void QWTabViewItem::setPositionInRow(size_t index, size_t count) {
  setPosition(count == 1           ? QWTabViewItemPositionAlone
              : index == 0         ? QWTabViewItemPositionFirst
              : index == count - 1 ? QWTabViewItemPositionLast
                                   : QWTabViewItemPositionMiddle);
}

CGSize QWTabViewItem::sizeThatFits(CGSize size) const {
  auto fitting = super::sizeThatFits(size);
  return {fitting.width + titleEdgeInsets().left + titleEdgeInsets().right, fitting.height};
}
void QWTabViewItem::sizeToFit() {
  super::sizeToFit();
  if (auto row = superview()) row->setNeedsLayout();
}

// ---- the tab item of a controller

static constexpr Attached<Ref<QWTabViewItem>> attachedItem{"tabViewItem"};

static Ref<QWTabViewItem> createItem(UIViewController& controller) {
  auto item = make<QWTabViewItem>(CGRect());
  item->setContentEdgeInsets({3, 10, 3, 10});
  item->titleLabel()->setFont(UIFont::boldSystemFontOfSize(13));
  item->setTitleForState(controller.title(), UIControlStateNormal);
  for (auto state : {UIControlStateHighlighted, UIControlStateSelected})
    item->setTitleColorForState(UIColor::blueColor(), state);
  CGFloat padding = controller.title() ? 10 : 0;
  item->setBounds({{}, {item->bounds().size.width + padding, item->bounds().size.height + padding}});
  return item;
}
static void bindTitle(const Ref<QWTabViewItem>& item, UIViewController& controller) {
  QWBindingsContext context(item);
  bindWithBlock(&controller, "title", [weakItem = Weak<QWTabViewItem>(item)](auto& title) {
    auto item = weakItem.get();
    if (!item) return;
    item->setTitleForState(as<NSString>(title), UIControlStateNormal);
    item->sizeToFit();
  });
}
Ref<QWTabViewItem> tabViewItem(UIViewController& controller) {
  if (auto existing = attachedItem(controller)) return existing;
  auto item = createItem(controller);
  setTabViewItem(controller, item);
  bindTitle(item, controller);
  return item;
}
void setTabViewItem(UIViewController& controller, const Ref<QWTabViewItem>& item) {
  attachedItem.set(controller, item);
}

[[maybe_unused]] static const bool extended =
    UIViewController::theClass().extend({computed<tabViewItem, setTabViewItem>("tabViewItem")});
[[maybe_unused]] static const bool described = describe<QWTabViewItem>(
    {{"position", LABELS(QWTabViewItemPosition, QWTabViewItemPositionFirst, QWTabViewItemPositionMiddle,
                         QWTabViewItemPositionLast, QWTabViewItemPositionAlone)}});
