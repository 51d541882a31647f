#include "framework/Classes/Foundation/Private/Additions/PropertyAdditions.h"
#include "platform/Runtime/Computed.h"
#include "platform/UIKit/Device/UIDevice.h"
#include "platform/UIKit/Device/UIScreen.h"

// Lets style sheets refer to the device's screen, as in mainScreen.nativeBounds.
static Ref<UIScreen> mainScreen(UIDevice&) { return UIScreen::mainScreen(); }

[[maybe_unused]] static const bool extended =
    UIDevice::theClass().extend({computed<mainScreen>("mainScreen")}) &&
    describe<UIDevice>({
        {"userInterfaceIdiom", LABELS(UIUserInterfaceIdiom, UIUserInterfaceIdiomUnspecified, UIUserInterfaceIdiomPhone,
                                      UIUserInterfaceIdiomPad)},
    });
