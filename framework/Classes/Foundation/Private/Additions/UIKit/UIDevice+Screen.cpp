#include "framework/Classes/Foundation/Private/Additions/PropertyAdditions.h"
#include "platform/UIKit/Application/UIDevice.h"
#include "platform/UIKit/Application/UIScreen.h"

// The way from the device to its screen: mainScreen.nativeBounds
static constexpr Property mainScreen{"mainScreen",
                                     Boxed<Ref<UIScreen>>::encoding,
                                     &Boxed<Ref<UIScreen>>::type,
                                     ReadOnly,
                                     [](NSObject&) { return Object(UIScreen::mainScreen()); },
                                     nullptr};

[[maybe_unused]] static const bool extended =
    UIDevice::theClass().extend({&mainScreen}) &&
    describe<UIDevice>({
        {"userInterfaceIdiom", LABELS(UIUserInterfaceIdiom, UIUserInterfaceIdiomUnspecified, UIUserInterfaceIdiomPhone,
                                      UIUserInterfaceIdiomPad)},
    });
