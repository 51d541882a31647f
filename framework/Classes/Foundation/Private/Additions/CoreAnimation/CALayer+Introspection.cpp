#include "framework/Classes/Foundation/Private/Additions/Children.h"
#include "framework/Classes/Foundation/Private/Additions/PropertyAdditions.h"
#include "framework/Classes/Foundation/Public/Conversion/NSValueTransformer+QWAddition.h"
#include "platform/CoreAnimation/CAEmitterLayer.h"
#include "platform/Graphics/CIFilter.h"
#include "platform/Graphics/UIImage.h"

using Sublayers = Children<CALayer, &CALayer::sublayers, &CALayer::addSublayer, &CALayer::insertSublayerAtIndex,
                           &CALayer::removeFromSuperlayer>;

// Files name an image, which conversions turn into a UIImage. Layers and emitter cells need its bitmap instead.
template <class T>
static void replaceImageByBitmap(T& object) {
  if (auto image = as<UIImage>(object.contents())) object.setContents(image->CGImage());
}
static void finishLayer(CALayer& layer) {
  replaceImageByBitmap(layer);
  if (auto mask = layer.mask(); mask && mask->frame() == CGRect()) mask->setFrame(layer.bounds());
}

static constexpr decltype(PropertyAddition::describe) scalings =
    TEXT_LABELS(kCAFilterNearest, kCAFilterLinear, kCAFilterTrilinear);

[[maybe_unused]] static const bool extended =
    CALayer::theClass().extend({
        postProcessAfterConversion.implementedBy<finishLayer>(),
        operation<Sublayers::insertObjectsAtIndexes>("insertSublayersObjects:atIndexes:"),
        operation<Sublayers::removeObjectsAtIndexes>("removeSublayersObjectsAtIndexes:"),
        operation<Sublayers::removeAllObjects>("removeAllSublayersObjects"),
        operation<Sublayers::replace>("setSublayers:"),
    }) &&
    CAEmitterCell::theClass().extend(
        {postProcessAfterConversion.implementedBy<replaceImageByBitmap<CAEmitterCell>>()}) &&
    describe<CALayer>({
        {"sublayers", holds<CALayer>},
        {"contents", holds<UIImage>},
        {"compositingFilter", holds<CIFilter>},
        {"filters", holds<CIFilter>},
        {"backgroundFilters", holds<CIFilter>},
        {"minificationFilter", scalings},
        {"magnificationFilter", scalings},
        {"contentsGravity",
         TEXT_LABELS(kCAGravityCenter, kCAGravityTop, kCAGravityBottom, kCAGravityLeft, kCAGravityTopLeft,
                     kCAGravityTopRight, kCAGravityBottomLeft, kCAGravityBottomRight, kCAGravityResize,
                     kCAGravityResizeAspect, kCAGravityResizeAspectFill)},
    }) &&
    describe<CAEmitterLayer>({
        {"emitterShape", TEXT_LABELS(kCAEmitterLayerPoint, kCAEmitterLayerLine, kCAEmitterLayerRectangle,
                                     kCAEmitterLayerCuboid, kCAEmitterLayerCircle, kCAEmitterLayerSphere)},
        {"emitterMode",
         TEXT_LABELS(kCAEmitterLayerPoints, kCAEmitterLayerOutline, kCAEmitterLayerSurface, kCAEmitterLayerVolume)},
        {"renderMode", TEXT_LABELS(kCAEmitterLayerUnordered, kCAEmitterLayerOldestFirst, kCAEmitterLayerOldestLast,
                                   kCAEmitterLayerBackToFront, kCAEmitterLayerAdditive)},
    }) &&
    describe<CAEmitterCell>({{"contents", holds<UIImage>}});
