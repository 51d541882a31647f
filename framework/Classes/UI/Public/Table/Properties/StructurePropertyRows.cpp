#include "framework/Classes/UI/Public/Table/Properties/StructurePropertyRows.h"

#include <cmath>
#include <numbers>

#include "platform/CoreAnimation/CALayer.h"
#include "platform/Graphics/UIColor.h"

IMPLEMENT(CGSizeWrapper)
IMPLEMENT(CGPointWrapper)
IMPLEMENT(CGRectWrapper)
IMPLEMENT(UIEdgeInsetsWrapper)
IMPLEMENT(CLLocationCoordinate2DWrapper)
IMPLEMENT(QWCGAffineTransformWrapper)
IMPLEMENT(CGUIColorWrapper)
IMPLEMENT(QWCGSizePropertyCellController)
IMPLEMENT(QWCGPointPropertyCellController)
IMPLEMENT(QWCGRectPropertyCellController)
IMPLEMENT(QWUIEdgeInsetsPropertyCellController)
IMPLEMENT(QWCLLocationCoordinate2DPropertyCellController)
IMPLEMENT(QWCGAffineTransformPropertyCellController)
IMPLEMENT(QWUIColorPropertyCellController)

// ---- transforms. They are edited as a translation, a rotation, and a scale for each of the two rotated axes. If the
// transform mirrors, the second scale is negative.

static constexpr double degree = std::numbers::pi / 180;
// Removes rounding errors: 29.999999999999996 becomes 30.
static double roundedForDisplay(double number) {
  return std::abs(number) < 1e5 ? std::round(number * 1e10) / 1e10 : number;
}

void QWCGAffineTransformPropertyCellController::postInit() {
  super::postInit();
  setMultiFloatValue(make<QWCGAffineTransformWrapper>());
}
QWMultiFloatPropertyCellController::Numbers QWCGAffineTransformPropertyCellController::numbersFromValue(
    const Object& value) const {
  if (!value) return {};
  auto t = unboxed<CGAffineTransform>(value);
  double scaleX = std::hypot(t.a, t.b), scaleY = std::hypot(t.c, t.d);
  if (t.a * t.d - t.b * t.c < 0) scaleY = -scaleY;
  double angle = scaleX ? std::atan2(t.b, t.a) : scaleY ? std::atan2(-t.c, t.d) : 0;
  return {t.tx, t.ty, roundedForDisplay(angle / degree), roundedForDisplay(scaleX), roundedForDisplay(scaleY)};
}
Object QWCGAffineTransformPropertyCellController::valueFromNumbers(const Numbers& n) const {
  auto [x, y, angle, scaleX, scaleY] = std::tuple(n[0], n[1], n[2] * degree, n[3], n[4]);
  CGAffineTransform t;
  t.a = scaleX * std::cos(angle), t.b = scaleX * std::sin(angle);
  t.c = -scaleY * std::sin(angle), t.d = scaleY * std::cos(angle);
  t.tx = x, t.ty = y;
  return box(t);
}

// ---- colours

static constexpr int64_t swatchTag = 78;

void QWUIColorPropertyCellController::postInit() {
  super::postInit();
  setMultiFloatValue(make<CGUIColorWrapper>());
}
void QWUIColorPropertyCellController::initTableViewCell(Cell cell) {
  super::initTableViewCell(cell);
  auto swatch = make<UIView>(CGRectMake(10, 80, 80, 80));
  swatch->setTag(swatchTag);
  swatch->layer()->setBorderWidth(2);
  swatch->layer()->setBorderColor(UIColor::blackColor()->CGColor());
  cell->contentView()->addSubview(swatch);
}
void QWUIColorPropertyCellController::propertyChanged() {
  super::propertyChanged();
  auto cell = tableViewCell();
  auto swatch = cell ? cell->contentView()->viewWithTag(swatchTag) : nullptr;
  if (swatch) swatch->setBackgroundColor(as<UIColor>(editedValue()));
}
QWMultiFloatPropertyCellController::Numbers QWUIColorPropertyCellController::numbersFromValue(
    const Object& value) const {
  auto colour = as<UIColor>(value);
  if (!colour) return {};
  auto cgColor = colour->CGColor();
  auto components = CGColorGetComponents(cgColor);
  bool isGrey = CGColorGetNumberOfComponents(cgColor) < 4;
  return {CGColorGetAlpha(cgColor), components[0], components[isGrey ? 0 : 1], components[isGrey ? 0 : 2]};
}
Object QWUIColorPropertyCellController::valueFromNumbers(const Numbers& n) const {
  return UIColor::colorWithRedGreenBlueAlpha(n[1], n[2], n[3], n[0]);
}
