// Which part of the earth a map shows, and where its places lie on the view. The earth is a square with sides of 1, in
// Mercator's projection: x runs east, y south. For the sources of maps only.
#pragma once
#include "platform/Graphics/CGGeometry.h"
#include "platform/MapKit/MKGeometry.h"

struct MapPlace {
  CGPoint centre{0.5, 0.5};
  CGFloat width = 0;  // of the whole earth, in points

  static CGPoint project(CLLocationCoordinate2D coordinate);
  static CLLocationCoordinate2D coordinateOf(CGPoint onEarth);

  // A region's centre comes into the middle of the view, and all of the region into sight. The region of a place is the
  // one that leads back to it.
  static MapPlace showing(const MKCoordinateRegion& region, CGSize view);
  MKCoordinateRegion region(CGSize view) const;

  CGPoint pointInView(CLLocationCoordinate2D coordinate, CGSize view) const;  // the nearest one, all around the earth
  CGPoint pointOnEarth(CGPoint point, CGSize view) const;

  MapPlace limitedTo(CGSize view) const;  // neither too near nor too far
  MapPlace movedBy(CGPoint way) const;
  MapPlace zoomedBy(CGFloat factor, CGPoint around, CGSize view) const;
  MapPlace interpolatedTo(const MapPlace& other, double part) const;
};
