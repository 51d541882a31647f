/*
 * Builds a footer from a title image, a plate that can be flipped and a line of version text.
 * Setup collects the version lines, creates the views, gives them the images of the style and then
 * lays them out, in this order, because each step reads what the one before has stored. Afterwards
 * a tap advances `versionIndex_` and shows that entry of `versionLabels_`. A flip swaps the two
 * plate views inside their container, and `isFlipping_` keeps a second flip from starting before
 * the first has ended.
 */
#include "framework/Classes/UI/Public/Views/QWCreditsFooterView.h"

#include <cmath>

#include "framework/Classes/Foundation/Private/Additions/PropertyAdditions.h"
#include "framework/Classes/Foundation/Public/Helpers/Looks/UIColor+QWUIColorAdditions.h"
#include "framework/Classes/Foundation/Public/Localization/QWLocalizedImage.h"
#include "framework/Classes/UI/Public/Gestures/UIGestureRecognizer+BlockBasedInterface.h"
#include "platform/Foundation/Archives/NSPropertyListSerialization.h"
#include "platform/Foundation/Files/NSBundle.h"
#include "platform/Foundation/Files/NSUserDefaults.h"
#include "platform/UIKit/Device/UIPasteboard.h"
#include "platform/UIKit/Gestures/UILongPressGestureRecognizer.h"

IMPLEMENT(QWCreditsFooterView)

[[maybe_unused]] static const bool described = describe<QWCreditsFooterView>(
    {{"style", LABELS(QWCreditsViewStyle, QWCreditsViewStyleLight, QWCreditsViewStyleDark)}});

// ---- version lines

static String formatUnlessNull(const char* pattern, const String& value) {
  // A null value gives a null line, which `allVersions` leaves out, rather than a prefix with
  // nothing behind it.
  return value ? format(pattern, value) : String();
}
// The class is looked up by name at run time, so this code also links without it. Version 2.1 with
// build 42 gives "Version 2.1 [42]" if the class exists and "Version 2.1 (42)" if not.
static String applicationVersion() {
  auto pattern = Class::named("TovrinService") ? "Version %@ [%@]" : "Version %@ (%@)";
  auto bundle = NSBundle::mainBundle();
  return format(pattern, bundle->objectForInfoDictionaryKey("CFBundleShortVersionString"),
                bundle->objectForInfoDictionaryKey("CFBundleVersion"));
}
// The order here is the order in which taps show the lines. The list must not be empty, because
// `createViews` reads entry 0 and `toggleVersion` divides by the count. The application's line,
// which has no null case of its own, takes care of that.
static Array allVersions() {
  using Footer = QWCreditsFooterView;
  auto lines = make<NSMutableArray>();
  for (auto& line : {applicationVersion(), Footer::frameworkVersion("Brenvold"), Footer::frameworkVersion("Tessmoor"),
                     Footer::frameworkVersion("Quillfen"), Footer::frameworkVersion("Ferncast"),
                     formatUnlessNull("tovrin:%@", Footer::ferncastUserId()),
                     formatUnlessNull("ve:%@", Footer::vendorId()), formatUnlessNull("ad:%@", Footer::advertisingId())})
    if (line) lines->addObject(line);
  return lines;
}

// Reads a property list that is named after the framework and lies in the main bundle. The result
// is null if there is no such file or it can't be read as a dictionary.
String QWCreditsFooterView::frameworkVersion(const String& name) {
  auto path = NSBundle::mainBundle()->pathForResourceOfType(name, "plist");
  auto info = path ? dictionaryWithContentsOfFile(path) : Dictionary();
  if (!info) return {};
  auto version = info["CFBundleShortVersionString"], build = info["CFBundleVersion"];
  // Equal version and build numbers mark a development build: 3.2 and 3.2 give "3.2 (dev)", while
  // 3.2 and 417 give "3.2 (417)". The conversion to `Object` gives both branches the same type.
  return format("%@ version: %@ (%@)", name, version, equal(version, build) ? Object(String("dev")) : build);
}
// The key ends in the bundle identifier, so each application has its own entry. A missing entry
// gives null.
String QWCreditsFooterView::ferncastUserId() {
  auto key = format("com.duskwren.userid.%@", NSBundle::mainBundle()->bundleIdentifier());
  return as<NSString>(NSUserDefaults::standardUserDefaults()->objectForKey(key));
}
String QWCreditsFooterView::vendorId() { return ""; }  // this system has neither a vendor ID nor an advertising ID
String QWCreditsFooterView::advertisingId() { return ""; }

// ---- style

static const struct {
  // The light row must come first, because `updateImagesAndColors` uses the result of a comparison
  // as the index.
  const char *title, *front, *back;
  uint64_t text, shadow;
} styleSettings[] = {{"quorrel-appsignature-type-light-craftedby.png", "quorrel-appsignature-light-front.png",
                      "quorrel-appsignature-light-back.png", 0x4C566C, 0xFFFFFF},
                     {"quorrel-appsignature-type-dark-craftedby.png", "quorrel-appsignature-dark-front.png",
                      "quorrel-appsignature-dark-back.png", 0xA4A4A4, 0x000000}};

QWCreditsViewStyle QWCreditsFooterView::style() const { return style_; }
// Only the images and colours change. The layout isn't repeated, so the frames keep the sizes
// measured in `init`.
void QWCreditsFooterView::setStyle(QWCreditsViewStyle style) {
  write<Retain>(style_, style, "style");
  updateImagesAndColors();
}
void QWCreditsFooterView::updateImagesAndColors() {
  auto& settings = styleSettings[style_ == QWCreditsViewStyleDark];
  titleView_->setImage(QWLocalizedImageNamed(settings.title));
  plateView_->setImage(QWLocalizedImageNamed(settings.front));
  plateBackView_->setImage(QWLocalizedImageNamed(settings.back));
  versionLabel_->setTextColor(colorWithRGBValue(settings.text));
  versionLabel_->setShadowColor(colorWithRGBValue(settings.shadow));
}

// ---- views

void QWCreditsFooterView::init(QWCreditsViewStyle style) {
  // Must be set before `super::init()`, which leads to `init(CGRect)`, where the style already
  // selects the images.
  style_ = style;
  super::init();
}
void QWCreditsFooterView::init(CGRect frame) {
  UIView::init(frame);
  setOpaque(false);
  setAutoresizingMask(UIViewAutoresizingFlexibleWidth);
  // Collected once, so a user ID that is stored later doesn't appear in this footer.
  versionLabels_ = allVersions();
  createViews();
  // Must come before the layout, which takes the sizes of the image views from their images.
  updateImagesAndColors();
  layOutViews();
}

void QWCreditsFooterView::createViews() {
  titleView_ = make<UIImageView>();
  plateView_ = make<UIImageView>();
  plateBackView_ = make<UIImageView>();
  plateContainer_ = make<UIView>();
  // Only the front is added, to match the initial value of `displayingFrontPlate_`. The back has
  // no superview until the first flip.
  plateContainer_->addSubview(plateView_);

  versionLabel_ = make<UILabel>();
  versionLabel_->setTextAlignment(NSTextAlignmentCenter);
  versionLabel_->setFont(UIFont::systemFontOfSize(14));
  // The label's width is fixed by the layout, so longer lines are shown in a smaller font.
  versionLabel_->setAdjustsFontSizeToFitWidth(true);
  versionLabel_->setShadowOffset({0, 1});
  versionLabel_->setText(as<NSString>(versionLabels_[0]));

  versionLabelSwitchButton_ = UIButton::buttonWithType(UIButtonTypeCustom);
  versionLabelSwitchButton_->addTargetActionForControlEvents(self(), "toggleVersion:", UIControlEventTouchUpInside);
  // The block captures the label instead of the footer. A strong reference to the footer would
  // form a cycle through the button and its recognizer.
  versionLabelSwitchButton_->addGestureRecognizer(
      gestureRecognizerWithBlock<UILongPressGestureRecognizer>([label = versionLabel_](auto& press) {
        // A long press also reports movement and its end. Without this test, one press would copy
        // the text several times.
        if (press->state() != UIGestureRecognizerStateBegan) return;
        UIPasteboard::generalPasteboard()->setString(label->text());
        // The text vanishes at once and fades back in within a second, which shows the user that
        // it was copied.
        label->setAlpha(0);
        animateWithDurationAnimations(1, [&] { label->setAlpha(1); });
      }));
  addSubview(titleView_);
  addSubview(plateContainer_);
  // The label lies above the button, but labels ignore touches by default, so taps reach the
  // button behind it.
  addSubview(versionLabelSwitchButton_);
  addSubview(versionLabel_);
}

// Stacks the views from top to bottom and centres them horizontally.
void QWCreditsFooterView::layOutViews() {
  constexpr CGFloat width = 320, margin = 5, spacing = 2, line = 18, side = 10;
  // The width is set before any subview is placed. The last `setFrame` then changes only the
  // height, and the autoresizing masks, which are all horizontal, don't move the subviews.
  setFrame({{}, {width, 0}});
  CGFloat y = margin;
  auto add = [&](const Ref<UIView>& view, CGSize size) {
    // The frame is extended to whole points to keep the images sharp. A view of 101 x 20.5 at y =
    // 5 gets x = 110 and the height 21, so the next view starts from y = 26.
    view->setFrame(CGRectIntegral({{std::round((width - size.width) / 2), y}, size}));
    view->setAutoresizingMask(UIViewAutoresizingFlexibleLeftMargin | UIViewAutoresizingFlexibleRightMargin);
    y = CGRectGetMaxY(view->frame());
  };
  // The back is sized too, although it isn't placed here. It keeps its origin and so fills the
  // container from the corner when a flip adds it.
  for (auto& view : {titleView_, plateView_, plateBackView_}) view->sizeToFit();
  add(titleView_, titleView_->bounds().size);
  y += spacing;
  add(plateContainer_, plateView_->bounds().size);
  y += margin;
  versionLabel_->sizeToFit();
  auto label = CGRectIntegral({{side, y}, {width - 2 * side, versionLabel_->bounds().size.height}});
  for (Ref<UIView> view : {Ref<UIView>(versionLabel_), Ref<UIView>(versionLabelSwitchButton_)}) {
    view->setFrame(label);
    view->setAutoresizingMask(UIViewAutoresizingFlexibleWidth);
  }
  // `y` is still the top of the label here, and `line` is the height reserved for it. With the
  // label at y = 92, the footer is 110 points high.
  setFrame({{}, {width, y + line}});
}

// ---- properties and actions

Ref<UIImageView> QWCreditsFooterView::titleView() const { return titleView_; }
Ref<UIImageView> QWCreditsFooterView::plateView() const { return plateView_; }
Ref<UIImageView> QWCreditsFooterView::plateBackView() const { return plateBackView_; }
Ref<UILabel> QWCreditsFooterView::versionLabel() const { return versionLabel_; }
Ref<UIButton> QWCreditsFooterView::versionLabelSwitchButton() const { return versionLabelSwitchButton_; }
Array QWCreditsFooterView::versionLabels() const { return versionLabels_; }
int64_t QWCreditsFooterView::versionIndex() const { return versionIndex_; }
bool QWCreditsFooterView::displayingFrontPlate() const { return displayingFrontPlate_; }

void QWCreditsFooterView::toggleVersion(const Object&) {
  // Wraps around at the end: with three lines the index goes 0, 1, 2, 0.
  versionIndex_ = (versionIndex_ + 1) % int64_t(versionLabels_->count());
  versionLabel_->setText(as<NSString>(versionLabels_[size_t(versionIndex_)]));
}

void QWCreditsFooterView::togglePlateWithDirection(uint64_t direction) {
  // A call during a running flip is ignored. The flag is only cleared when the animation
  // completes.
  if (std::exchange(isFlipping_, true)) return;
  auto from = displayingFrontPlate_ ? plateView_ : plateBackView_,
       to = displayingFrontPlate_ ? plateBackView_ : plateView_;
  // Swipe directions are bit flags, hence the bit test. Any value without the right bit flips like
  // a swipe to the left.
  auto flip = direction & UISwipeGestureRecognizerDirectionRight ? UIViewAnimationOptionTransitionFlipFromLeft
                                                                 : UIViewAnimationOptionTransitionFlipFromRight;
  transitionWithViewDurationOptionsAnimationsCompletion(
      plateContainer_, 0.4, flip,
      [&] {
        from->removeFromSuperview();
        plateContainer_->addSubview(to);
      },
      [self = Weak<QWCreditsFooterView>(this)](bool) {
        // The weak reference lets the footer be destroyed during the animation. Until this point
        // `displayingFrontPlate` still reports the old side.
        auto footer = self.get();
        if (!footer) return;
        footer->isFlipping_ = false;
        footer->displayingFrontPlate_ = !footer->displayingFrontPlate_;
      });
}
