#include "framework/Classes/Layout/QWBoxLayout.h"

#include <algorithm>
#include <cmath>

#include "framework/Classes/Foundation/Public/CascadingTree/QWCascadingTree.h"

IMPLEMENT(QWBoxLayout)
IMPLEMENT(QWVerticalBoxLayout)
IMPLEMENT(QWHorizontalBoxLayout)

namespace {
// Selects the lengths along the stack and across it, so the same code arranges vertical and horizontal stacks. In a
// vertical stack, `along` is the height and `across` the width.
struct Axis {
  bool isVertical;
  CGFloat along(CGSize s) const { return isVertical ? s.height : s.width; }
  CGFloat across(CGSize s) const { return isVertical ? s.width : s.height; }
  CGFloat along(CGPoint p) const { return isVertical ? p.y : p.x; }
  CGFloat across(CGPoint p) const { return isVertical ? p.x : p.y; }
  CGFloat insetBefore(UIEdgeInsets i) const { return isVertical ? i.top : i.left; }
  CGFloat insetAfter(UIEdgeInsets i) const { return isVertical ? i.bottom : i.right; }
  CGFloat insetBeside(UIEdgeInsets i) const { return isVertical ? i.left : i.top; }
  CGFloat insetsBeside(UIEdgeInsets i) const { return isVertical ? i.left + i.right : i.top + i.bottom; }
  CGSize size(CGFloat along, CGFloat across) const {
    return isVertical ? CGSize{across, along} : CGSize{along, across};
  }
  CGPoint point(CGFloat along, CGFloat across) const {
    return isVertical ? CGPoint{across, along} : CGPoint{along, across};
  }
};
}  // namespace

// A visible child that is being measured or laid out. `spacing` is the distance to the previous child.
struct QWBoxLayout::Item {
  QWLayoutBoxProtocol* box;
  bool isSpace;
  CGFloat spacing;
  CGSize size{};
  CGFloat smallestLength = 0;  // the length that is needed if flexible spaces inside the child shrink to zero
  bool isSettled = false;      // true once `size` contains the final length
  CGFloat offset = 0;
};

// Returns the visible children. If the length of the stack is unlimited, flexible spaces are left out, because there is
// no free space to share. In that case, the margin before the next child counts.
std::vector<QWBoxLayout::Item> QWBoxLayout::visibleItemsAndTrailingMargin(bool withSpaces,
                                                                          CGFloat& trailingMargin) const {
  Axis axis{stacksVertically()};
  std::vector<Item> items;
  const QWLayoutBoxProtocol* previous = nullptr;
  for (auto child : children()) {
    if (child->hidden()) continue;
    auto margin = axis.insetBefore(child->margins());
    if (previous) {
      bool afterSpace = previous->isFlexibleSpace();
      margin = afterSpace ? (withSpaces ? 0 : margin) : std::max(margin, axis.insetAfter(previous->margins()));
    }
    previous = child;
    bool isSpace = child->isFlexibleSpace();
    if (!isSpace || withSpaces) items.push_back({child, isSpace, isSpace ? 0 : margin});
  }
  trailingMargin = previous ? axis.insetAfter(previous->margins()) : 0;
  return items;
}

// ---- measuring

// Measures all children of a box. If they don't all fit with their preferred lengths, those that want more than an
// equal share get less.
class QWBoxLayout::Measurement {
 public:
  Measurement(const QWBoxLayout& box, CGSize inner)
      : axis_{box.stacksVertically()},
        inner_(inner),
        isBounded_(axis_.along(inner) < FLT_MAX),
        items_(box.visibleItemsAndTrailingMargin(isBounded_, trailingMargin_)),
        remaining_(axis_.along(inner)) {}

  // Returns the size of all children together, and sets the `allottedSize` of each child.
  CGSize measure() {
    measureItems();
    settleFittingItems();
    return distributeRemainingLength();
  }
  // Returns the size that all children need if every flexible space shrinks to zero, also those in nested boxes.
  CGSize smallestSizeOfChildren() const {
    CGFloat length = trailingMargin_, width = 0;
    for (auto& item : items_) {
      if (item.isSpace) continue;
      auto least = smallestSizeOf(item);
      length += item.spacing + axis_.along(least);
      width = std::max(width, axis_.insetsBeside(item.box->margins()) + axis_.across(least));
    }
    return axis_.size(length, width);
  }

 private:
  void measureItem(Item& item, CGFloat length) {
    auto available = axis_.across(inner_) - axis_.insetsBeside(item.box->margins());
    auto constraint = axis_.size(length, std::min(available, axis_.across(item.box->maximumSize())));
    item.size = item.box->withoutInfiniteLengths(item.box->preferredSizeConstraintToSize(constraint));
    item.box->setLastPreferedSize(item.size);
  }

  static CGSize smallestSizeOf(const Item& item) {
    auto least = item.box->smallestSize();
    return {std::min(least.width, item.size.width), std::min(least.height, item.size.height)};
  }

  void measureItems() {
    for (auto& item : items_) {
      remaining_ -= item.spacing;
      auto fixed = axis_.along(item.box->maximumSize());
      if (item.isSpace) {
        ++spaces_;
      } else if (fixed == axis_.along(item.box->minimumSize())) {
        measureItem(item, fixed);
        item.size = axis_.size(fixed, axis_.across(item.size));
        item.isSettled = true;
        remaining_ -= fixed;
      } else {
        measureItem(item, axis_.along(inner_));
        wantedLength_ += axis_.along(item.size);
        smallestTotalLength_ += item.smallestLength = axis_.along(smallestSizeOf(item));
        ++unsettled_;
      }
    }
    remaining_ -= trailingMargin_;
  }

  // If there isn't enough space for all children, the flexible spaces in nested stacks are reduced first. Then children
  // that want less than an equal share get what they want, which leaves more for the others.
  void settleFittingItems() {
    allFit_ = wantedLength_ <= remaining_;
    bool fitsWithoutSpaces = smallestTotalLength_ <= remaining_;
    for (auto& item : items_) {
      if (item.isSettled || item.isSpace) continue;
      auto length = axis_.along(item.size), maximum = axis_.along(item.box->maximumSize());
      auto share = remaining_ / double(unsettled_);
      item.isSettled = allFit_ || (fitsWithoutSpaces && length == item.smallestLength) ||
                       (length < share && maximum == FLT_MAX) || (length <= share && maximum == length);
      if (!item.isSettled) continue;
      remaining_ -= length;
      smallestTotalLength_ -= item.smallestLength;
      --unsettled_;
    }
  }
  // Returns an equal share of the remaining length. If that length is enough for the smallest lengths of all remaining
  // children, the share is adjusted so that each of them gets at least its own.
  CGFloat shareOf(const Item& item, int64_t sharing) {
    auto share = std::max(std::trunc(remaining_ / double(sharing)), 0.0);
    bool fits = !item.isSpace && smallestTotalLength_ <= remaining_;
    smallestTotalLength_ -= item.smallestLength;
    return fits ? std::max(item.smallestLength, std::min(share, remaining_ - smallestTotalLength_)) : share;
  }

  CGSize distributeRemainingLength() {
    CGFloat length = trailingMargin_, width = 0;
    auto sharing = allFit_ ? spaces_ : unsettled_;
    for (auto& item : items_) {
      if (item.isSettled) {
        // Marks the child as measured with its final size, so the layout only measures it again if rounding changes
        // that size. Stacks check this themselves in `performLayoutWithFrame`.
        if (!is<QWBoxLayout>(&item.box->object())) item.box->setLastComputedSize(item.size);
        item.box->setLastPreferedSize(item.size);
      } else if (item.isSpace && !allFit_) {
        measureItem(item, 0);
      } else {
        measureItem(item, isBounded_ ? shareOf(item, sharing--) : FLT_MAX);
        remaining_ -= axis_.along(item.size);
      }
      item.box->setAllottedSize(item.size);
      length += item.spacing + axis_.along(item.size);
      width = std::max(width, axis_.insetsBeside(item.box->margins()) + axis_.across(item.size));
    }
    return axis_.size(length, width);
  }

  const Axis axis_;
  const CGSize inner_;
  const bool isBounded_;
  CGFloat trailingMargin_ = 0;
  std::vector<Item> items_;
  CGFloat remaining_, wantedLength_ = 0, smallestTotalLength_ = 0;
  int64_t spaces_ = 0, unsettled_ = 0;  // the number of flexible spaces, and of other children without a final length
  bool allFit_ = true;
};

CGSize QWBoxLayout::preferredSizeConstraintToSize(CGSize size) {
  bool isEmpty = !layoutBoxes() || !layoutBoxes()->count();
  if (isEmpty && sizeToFitLayoutBoxes_) return smallestSize_ = {};
  auto inner = withoutPadding(withinLimits(size));
  if (inner != lastComputedSize_) {
    lastComputedSize_ = inner;
    Measurement children(*this, inner);
    auto content = children.measure();
    content = {std::min(content.width, inner.width), std::min(content.height, inner.height)};
    lastPreferedSize_ = needed_ = withinLimits(withPadding(withinLimits(content)));
    smallestSize_ = withinLimits(withPadding(children.smallestSizeOfChildren()));
  }
  if (!sizeToFitLayoutBoxes_)
    lastPreferedSize_ = size;  // must be updated, because the limits can turn different sizes into the same `inner`
  return lastPreferedSize_;
}

// ---- layout

// Returns true if `length` can be the result of rounding `wanted`. Rounding a frame to whole points can make it up to
// two points longer.
static bool isRounded(CGFloat length, CGFloat wanted) { return wanted <= length && length < wanted + 2; }

// Measures the children again unless the frame has the size of the last measurement.
void QWBoxLayout::performLayoutWithFrame(CGRect frame) {
  bool isMeasured = lastComputedSize_ != CGSize() && isRounded(frame.size.width, lastPreferedSize_.width) &&
                    isRounded(frame.size.height, lastPreferedSize_.height);
  frame.size = withoutInfiniteLengths(isMeasured ? lastPreferedSize_ : preferredSizeConstraintToSize(frame.size));
  setBoxFrameTakingCareOfTransform(frame);
  if (layoutBoxes()) positionChildren();
}

// Returns how much of the free space is in front of the content: 0, 0.5 or 1. Vertical and horizontal alignments use
// the same values.
static CGFloat fractionBefore(int64_t alignment) { return alignment == 1 ? 0.5 : alignment == 2 ? 1 : 0; }

void QWBoxLayout::positionChildren() {
  Axis axis{stacksVertically()};
  auto frame = this->frame();
  auto inner = withoutPadding(frame.size);
  auto offset = axis.insetBefore(padding()), trailingMargin = 0.0;
  auto visible = visibleItemsAndTrailingMargin(axis.along(lastComputedSize_) < FLT_MAX, trailingMargin);
  for (auto& item : visible) {
    item.size = item.box->allottedSize();
    item.offset = offset + item.spacing;
    offset = item.offset + axis.along(item.size);
  }
  offset += trailingMargin;

  CGFloat parts[] = {fractionBefore(horizontalAlignment_), fractionBefore(verticalAlignment_)};
  auto shift = offset < axis.along(inner) ? (axis.along(frame.size) - offset) * parts[axis.isVertical] : 0;
  for (auto& item : visible) {
    auto margins = item.box->margins();
    CGSize size{std::max(item.size.width, 0.0), std::max(item.size.height, 0.0)};
    auto freeSpace = axis.across(inner) - axis.across(size) - axis.insetsBeside(margins);
    auto across = axis.insetBeside(padding()) + axis.insetBeside(margins) + freeSpace * parts[!axis.isVertical];
    auto origin = axis.point(axis.along(frame.origin) + item.offset + shift, axis.across(frame.origin) + across);
    auto itemFrame = CGRectIntegral({origin, size});
    item.box->setBoxFrameTakingCareOfTransform(itemFrame);
    item.box->performLayoutWithFrame(itemFrame);
  }
}

static bool registerAliases() {
  for (auto alias : {"VBox", "Vertical"}) QWCascadingTree::registerAliasForKey("QWVerticalBoxLayout", alias);
  for (auto alias : {"HBox", "Horizontal"}) QWCascadingTree::registerAliasForKey("QWHorizontalBoxLayout", alias);
  return true;
}
[[maybe_unused]] static const bool registered = registerAliases();
