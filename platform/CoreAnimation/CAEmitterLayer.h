// A source of particles. Its properties are stored, but no particles are drawn.
#pragma once
#include "platform/CoreAnimation/CALayer.h"

inline constexpr char kCAEmitterLayerPoint[] = "point";
inline constexpr char kCAEmitterLayerLine[] = "line";
inline constexpr char kCAEmitterLayerRectangle[] = "rectangle";
inline constexpr char kCAEmitterLayerCuboid[] = "cuboid";
inline constexpr char kCAEmitterLayerCircle[] = "circle";
inline constexpr char kCAEmitterLayerSphere[] = "sphere";

inline constexpr char kCAEmitterLayerPoints[] = "points";
inline constexpr char kCAEmitterLayerOutline[] = "outline";
inline constexpr char kCAEmitterLayerSurface[] = "surface";
inline constexpr char kCAEmitterLayerVolume[] = "volume";

inline constexpr char kCAEmitterLayerUnordered[] = "unordered";
inline constexpr char kCAEmitterLayerOldestFirst[] = "oldestFirst";
inline constexpr char kCAEmitterLayerOldestLast[] = "oldestLast";
inline constexpr char kCAEmitterLayerBackToFront[] = "backToFront";
inline constexpr char kCAEmitterLayerAdditive[] = "additive";

class CAEmitterLayer : public CALayer {
  OBJECT(CAEmitterLayer, CALayer)
  PROPERTY(String, emitterShape, setEmitterShape, Copy)
  PROPERTY(String, emitterMode, setEmitterMode, Copy)
  PROPERTY(String, renderMode, setRenderMode, Copy)
};

// The appearance of one kind of particle.
class CAEmitterCell : public NSObject {
  OBJECT(CAEmitterCell, NSObject)
  PROPERTY(Object, contents, setContents)
};
