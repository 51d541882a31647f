#include "app/Classes/Framework/QVDPlaceholder.h"

#include "app/Classes/Framework/QWFeedSource+QVD.h"
#include "framework/Classes/Foundation/Public/Helpers/Looks/UIColor+QWUIColorAdditions.h"
#include "framework/Classes/Foundation/Public/Helpers/Looks/UIView+QWName.h"
#include "framework/Classes/Foundation/Public/Localization/QWLocalizedString.h"
#include "platform/Graphics/UIColor.h"
#include "platform/Graphics/UIFont.h"
#include "platform/UIKit/Views/UIActivityIndicatorView.h"
#include "platform/UIKit/Views/UILabel.h"

Ref<UIView> placeholderFor(const Ref<QWFeedSource>& source, const String& emptyMessage, const Ref<UIView>& previous) {
  if (!source || items(source)->count()) return {};
  if (hasNoResponse(*source)) return messageLabelWithText(QWLocalizedStringWithString("kNoAnswer"));
  if (awaitsItems(*source)) return is<UIActivityIndicatorView>(previous) ? previous : loadingView();
  return source->hasMore() ? nullptr : messageLabelWithText(emptyMessage);
}
Ref<UIView> messageLabelWithText(const String& text) {
  auto label = make<UILabel>();
  viewName.set(*label, "emptyMessage");
  label->setBackgroundColor(UIColor::clearColor());
  label->setTextColor(colorWithRGBValue(0x9C9DA6));  // same as in the style sheet, which is applied later
  label->setFont(UIFont::boldSystemFontOfSize(24));
  label->setText(text);
  label->setTextAlignment(NSTextAlignmentCenter);
  label->setNumberOfLines(0);
  label->setBounds({{}, label->sizeThatFits({280, 0})});
  return label;
}
Ref<UIView> loadingView() {
  auto spinner = make<UIActivityIndicatorView>(UIActivityIndicatorViewStyleWhiteLarge);
  spinner->setHidesWhenStopped(true);
  spinner->startAnimating();
  return spinner;
}

void replacePlaceholder(Ref<UIView>& shown, const Ref<UIView>& next, const Ref<UIView>& background) {
  if (next == shown) return;
  if (shown) shown->removeFromSuperview();
  shown = background ? next : nullptr;
  if (!shown) return;
  auto size = background->bounds().size;
  shown->setCenter({size.width / 2, size.height / 2});
  shown->setAutoresizingMask(UIViewAutoresizingFlexibleLeftMargin | UIViewAutoresizingFlexibleRightMargin |
                             UIViewAutoresizingFlexibleTopMargin | UIViewAutoresizingFlexibleBottomMargin);
  background->addSubview(shown);
}
