#include "framework/Classes/Foundation/Private/Additions/PropertyAdditions.h"
#include "platform/Runtime/Computed.h"
#include "platform/UIKit/Device/UIDevice.h"
#include "platform/UIKit/Device/UIScreen.h"

// The way from the device to its screen: mainScreen.nativeBounds
static Ref<UIScreen> mainScreen(UIDevice&) { return UIScreen::mainScreen(); }

[[maybe_unused]] static const bool extended =
    UIDevice::theClass().extend({computed<mainScreen>("mainScreen")}) &&
    describe<UIDevice>({
        {"userInterfaceIdiom", LABELS(UIUserInterfaceIdiom, UIUserInterfaceIdiomUnspecified, UIUserInterfaceIdiomPhone,
                                      UIUserInterfaceIdiomPad)},
    });
