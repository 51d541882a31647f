#include "framework/Classes/Bindings/Private/BindInCurrentContext.h"
#include "framework/Classes/UI/Public/Views/QWUIBarButtonItemBinder.h"
#include "framework/Classes/UI/Public/Views/UIBarButtonItem+BlockBasedInterface.h"

// ---- buttons with a block

static Ref<UIBarButtonItem> attachBlock(const Ref<UIBarButtonItem>& item, const QWBarButtonItemBlock& block) {
  item->setTarget(item);
  item->setAction("execute:");
  barButtonItemBlock.set(*item, block);
  return item;
}
Ref<UIBarButtonItem> barButtonItemWithTitleStyleBlock(const String& title, UIBarButtonItemStyle style,
                                                      QWBarButtonItemBlock block) {
  return attachBlock(make<UIBarButtonItem>(title, style, nullptr, Selector()), block);
}
Ref<UIBarButtonItem> barButtonItemWithImageStyleBlock(const Ref<UIImage>& image, UIBarButtonItemStyle style,
                                                      QWBarButtonItemBlock block) {
  return attachBlock(make<UIBarButtonItem>(image, style, nullptr, Selector()), block);
}
Ref<UIBarButtonItem> barButtonItemWithTagStyleBlock(int64_t tag, UIBarButtonItemStyle style,
                                                    QWBarButtonItemBlock block) {
  auto item = barButtonItemWithTitleStyleBlock(nullptr, style, block);
  item->setTag(tag);
  return item;
}
Ref<UIBarButtonItem> barButtonItemWithSystemItemBlock(UIBarButtonSystemItem item, QWBarButtonItemBlock block) {
  return attachBlock(make<UIBarButtonItem>(item, nullptr, Selector()), block);
}

static void execute(UIBarButtonItem& item, const Object&) {
  if (auto block = barButtonItemBlock(item)) block();
}
[[maybe_unused]] static const bool extended = UIBarButtonItem::theClass().extend(
    {operation<execute>("execute:"), property<barButtonItemBlock>(), property<barButtonItemUserData>()});

// ---- bindings

void bindEventWithBlock(const Ref<UIBarButtonItem>& item, QWBarButtonItemBlock block) {
  if (!item) return;
  bindInCurrentContext<QWUIBarButtonItemBinder>([&](auto& binder) {
    binder.setBarButtonItem(item);
    binder.setBlock(block);
  });
}
