// The part of the earth that a map shows, and conversions between the earth and the view. The earth is a square with
// sides of 1, in Mercator's projection: x grows eastwards, y southwards. Internal to this folder.
#pragma once
#include "platform/Graphics/CGGeometry.h"
#include "platform/MapKit/MKGeometry.h"

struct MapViewport {
  CGPoint centre{0.5, 0.5};
  CGFloat width = 0;  // width of the whole earth in the view, in points

  static CGPoint project(CLLocationCoordinate2D coordinate);
  static CLLocationCoordinate2D coordinateOf(CGPoint onEarth);

  // showing() centres a region and makes all of it visible. region() is the opposite: showing the region that it
  // returns results in the same viewport.
  static MapViewport showing(const MKCoordinateRegion& region, CGSize view);
  MKCoordinateRegion region(CGSize view) const;

  // Returns the position of a coordinate in the view. The map repeats every 360°, so this is the position nearest to
  // the centre.
  CGPoint pointInView(CLLocationCoordinate2D coordinate, CGSize view) const;
  CGPoint pointOnEarth(CGPoint point, CGSize view) const;

  MapViewport limitedTo(CGSize view) const;  // limits the zoom, and keeps the view between the poles
  MapViewport movedBy(CGPoint offset) const;
  MapViewport zoomedBy(CGFloat factor, CGPoint around, CGSize view) const;
  MapViewport interpolatedTo(const MapViewport& other, double part) const;
};
