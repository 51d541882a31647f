// Rows that edit colours and structures of numbers. The property grid finds the class of a row by the name of the
// structure, such as QWCGRectPropertyCellController for CGRect.
#pragma once
#include <algorithm>
#include <array>
#include <bit>

#include "framework/Classes/UI/Public/Table/Properties/QWMultiFloatPropertyCellController.h"
#include "platform/CoreLocation/CLLocationCoordinate2D.h"
#include "platform/Graphics/CGGeometry.h"

class CGSizeWrapper : public NSObject {
  OBJECT(CGSizeWrapper, NSObject)
  PROPERTY(double, width, setWidth)
  PROPERTY(double, height, setHeight)
};
class CGPointWrapper : public NSObject {
  OBJECT(CGPointWrapper, NSObject)
  PROPERTY(double, x, setX)
  PROPERTY(double, y, setY)
};
class CGRectWrapper : public NSObject {
  OBJECT(CGRectWrapper, NSObject)
  PROPERTY(double, x, setX)
  PROPERTY(double, y, setY)
  PROPERTY(double, width, setWidth)
  PROPERTY(double, height, setHeight)
};
class UIEdgeInsetsWrapper : public NSObject {
  OBJECT(UIEdgeInsetsWrapper, NSObject)
  PROPERTY(double, top, setTop)
  PROPERTY(double, left, setLeft)
  PROPERTY(double, bottom, setBottom)
  PROPERTY(double, right, setRight)
};
class CLLocationCoordinate2DWrapper : public NSObject {
  OBJECT(CLLocationCoordinate2DWrapper, NSObject)
  PROPERTY(double, latitude, setLatitude)
  PROPERTY(double, longitude, setLongitude)
};
class QWCGAffineTransformWrapper : public NSObject {
  OBJECT(QWCGAffineTransformWrapper, NSObject)
  PROPERTY(double, x, setX)
  PROPERTY(double, y, setY)
  PROPERTY(double, angle, setAngle)  // in degrees
  PROPERTY(double, scaleX, setScaleX)
  PROPERTY(double, scaleY, setScaleY)
};
class CGUIColorWrapper : public NSObject {
  OBJECT(CGUIColorWrapper, NSObject)
  PROPERTY(double, a, setA)
  PROPERTY(double, r, setR)
  PROPERTY(double, g, setG)
  PROPERTY(double, b, setB)
};

// Edits a structure of doubles. The properties of `Wrapper` have the same order as the members of `Structure`.
template <class Structure, class Wrapper>
class StructureRow : public QWMultiFloatPropertyCellController {
 public:
  void postInit() override {
    QWMultiFloatPropertyCellController::postInit();
    setMultiFloatValue(make<Wrapper>());
  }

 protected:
  using Parts = std::array<double, sizeof(Structure) / sizeof(double)>;
  Numbers numbersFromValue(const Object& value) const override {
    auto parts = std::bit_cast<Parts>(value ? unboxed<Structure>(value) : Structure());
    return {parts.begin(), parts.end()};
  }
  Object valueFromNumbers(const Numbers& numbers) const override {
    Parts parts{};
    std::copy(numbers.begin(), numbers.end(), parts.begin());
    return box(std::bit_cast<Structure>(parts));
  }
};

class QWCGSizePropertyCellController : public StructureRow<CGSize, CGSizeWrapper> {
  using Base = StructureRow<CGSize, CGSizeWrapper>;
  OBJECT(QWCGSizePropertyCellController, Base)
  bool hasMinimumOfOne(const std::string&) const override { return true; }
};
class QWCGPointPropertyCellController : public StructureRow<CGPoint, CGPointWrapper> {
  using Base = StructureRow<CGPoint, CGPointWrapper>;
  OBJECT(QWCGPointPropertyCellController, Base)
  bool hasMinimumOfOne(const std::string&) const override { return true; }
};
class QWCGRectPropertyCellController : public StructureRow<CGRect, CGRectWrapper> {
  using Base = StructureRow<CGRect, CGRectWrapper>;
  OBJECT(QWCGRectPropertyCellController, Base)
  bool hasMinimumOfOne(const std::string& name) const override { return name == "width" || name == "height"; }
};
class QWUIEdgeInsetsPropertyCellController : public StructureRow<UIEdgeInsets, UIEdgeInsetsWrapper> {
  using Base = StructureRow<UIEdgeInsets, UIEdgeInsetsWrapper>;
  OBJECT(QWUIEdgeInsetsPropertyCellController, Base)
};
class QWCLLocationCoordinate2DPropertyCellController
    : public StructureRow<CLLocationCoordinate2D, CLLocationCoordinate2DWrapper> {
  using Base = StructureRow<CLLocationCoordinate2D, CLLocationCoordinate2DWrapper>;
  OBJECT(QWCLLocationCoordinate2DPropertyCellController, Base)
};

class QWCGAffineTransformPropertyCellController : public QWMultiFloatPropertyCellController {
  OBJECT(QWCGAffineTransformPropertyCellController, QWMultiFloatPropertyCellController)
  void postInit() override;

 protected:
  Numbers numbersFromValue(const Object& value) const override;
  Object valueFromNumbers(const Numbers& numbers) const override;
};

class QWUIColorPropertyCellController : public QWMultiFloatPropertyCellController {
  OBJECT(QWUIColorPropertyCellController, QWMultiFloatPropertyCellController)
  void postInit() override;
  void initTableViewCell(Cell cell) override;
  void propertyChanged() override;

 protected:
  Numbers numbersFromValue(const Object& value) const override;
  Object valueFromNumbers(const Numbers& numbers) const override;
};
