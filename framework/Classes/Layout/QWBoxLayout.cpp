#include "framework/Classes/Layout/QWBoxLayout.h"

#include <algorithm>
#include <cmath>

#include "framework/Classes/Foundation/Public/CascadingTree/QWCascadingTree.h"

IMPLEMENT(QWBoxLayout)
IMPLEMENT(QWVerticalBoxLayout)
IMPLEMENT(QWHorizontalBoxLayout)

namespace {
// Lengths by their direction: along the stack, and across it.
struct Axis {
  bool isVertical;
  CGFloat along(CGSize s) const { return isVertical ? s.height : s.width; }
  CGFloat across(CGSize s) const { return isVertical ? s.width : s.height; }
  CGFloat along(CGPoint p) const { return isVertical ? p.y : p.x; }
  CGFloat across(CGPoint p) const { return isVertical ? p.x : p.y; }
  CGFloat before(UIEdgeInsets i) const { return isVertical ? i.top : i.left; }
  CGFloat after(UIEdgeInsets i) const { return isVertical ? i.bottom : i.right; }
  CGFloat beside(UIEdgeInsets i) const { return isVertical ? i.left : i.top; }
  CGFloat bothSides(UIEdgeInsets i) const { return isVertical ? i.left + i.right : i.top + i.bottom; }
  CGSize size(CGFloat along, CGFloat across) const {
    return isVertical ? CGSize{across, along} : CGSize{along, across};
  }
  CGPoint point(CGFloat along, CGFloat across) const {
    return isVertical ? CGPoint{across, along} : CGPoint{along, across};
  }
};
}  // namespace

// A child that takes part, with the room that it keeps before itself.
struct QWBoxLayout::Item {
  QWLayoutBoxProtocol* box;
  bool isSpace;
  CGFloat spacing;
  CGSize size{};
  bool isSettled = false;  // it has the length that it wants
  CGFloat at = 0;
};

// Without a limit there is nothing that spaces could share: they are left out, and the margins beside them count.
std::vector<QWBoxLayout::Item> QWBoxLayout::items(bool withSpaces, CGFloat& trailingMargin) const {
  Axis axis{stacksVertically()};
  std::vector<Item> all;
  const QWLayoutBoxProtocol* previous = nullptr;
  for (auto child : children()) {
    if (child->hidden()) continue;
    auto margin = axis.before(child->margins());
    if (previous) {
      bool afterSpace = previous->takesWhatIsLeft();
      margin = afterSpace ? (withSpaces ? 0 : margin) : std::max(margin, axis.after(previous->margins()));
    }
    previous = child;
    bool isSpace = child->takesWhatIsLeft();
    if (!isSpace || withSpaces) all.push_back({child, isSpace, isSpace ? 0 : margin});
  }
  trailingMargin = previous ? axis.after(previous->margins()) : 0;
  return all;
}

// ---- measuring

// All the room can't be taken where it has no end.
static CGSize bounded(CGSize size, const QWLayoutBoxProtocol& box) {
  auto needed = box.neededSize();
  return {size.width < FLT_MAX ? size.width : needed.width, size.height < FLT_MAX ? size.height : needed.height};
}

CGSize QWBoxLayout::preferredSizeConstraintToSize(CGSize size) {
  bool isEmpty = !layoutBoxes() || !layoutBoxes()->count();
  if (isEmpty && sizeToFitLayoutBoxes_) return {};
  auto inner = withoutPadding(withinLimits(size));
  if (inner == lastComputedSize_) return lastPreferedSize_;
  lastComputedSize_ = inner;
  auto content = measureChildren(inner);
  content = {std::min(content.width, inner.width), std::min(content.height, inner.height)};
  needed_ = withinLimits(withPadding(withinLimits(content)));
  return lastPreferedSize_ = sizeToFitLayoutBoxes_ ? needed_ : size;
}

// Answers what the children take together, and leaves on each the size that it will have.
CGSize QWBoxLayout::measureChildren(CGSize inner) {
  Axis axis{stacksVertically()};
  auto room = axis.along(inner), left = room, wanted = 0.0, trailingMargin = 0.0;
  bool isBounded = room < FLT_MAX;
  auto all = items(isBounded, trailingMargin);
  auto ask = [&](Item& item, CGFloat length) {
    auto width =
        std::min(axis.across(inner) - axis.bothSides(item.box->margins()), axis.across(item.box->maximumSize()));
    item.size = bounded(item.box->preferredSizeConstraintToSize(axis.size(length, width)), *item.box);
    item.box->setLastPreferedSize(item.size);
  };

  int64_t spaces = 0, waiting = 0;
  for (auto& item : all) {
    left -= item.spacing;
    auto fixed = axis.along(item.box->maximumSize());
    if (item.isSpace) {
      ++spaces;
    } else if (fixed == axis.along(item.box->minimumSize())) {
      ask(item, fixed);
      item.size = axis.size(fixed, axis.across(item.size));
      item.isSettled = true;
      left -= fixed;
    } else {
      ask(item, room);
      wanted += axis.along(item.size);
      ++waiting;
    }
  }
  left -= trailingMargin;

  // Whoever wants no more than an equal share gets it, which leaves more for the others.
  bool fits = wanted <= left;
  for (auto& item : all) {
    if (item.isSettled || item.isSpace) continue;
    auto length = axis.along(item.size), most = axis.along(item.box->maximumSize()), share = left / double(waiting);
    item.isSettled = fits || (length < share && most == FLT_MAX) || (length <= share && most == length);
    if (!item.isSettled) continue;
    left -= length;
    --waiting;
  }

  CGFloat length = 0, width = 0;
  auto sharing = fits ? spaces : waiting;
  for (auto& item : all) {
    if (item.isSettled) {
      item.box->setLastComputedSize(item.size);
      item.box->setLastPreferedSize(item.size);
    } else if (item.isSpace && !fits) {
      ask(item, 0);
    } else {
      ask(item, isBounded ? std::trunc(left / double(sharing)) : FLT_MAX);
      left -= axis.along(item.size);
      --sharing;
    }
    length += item.spacing + axis.along(item.size);
    width = std::max(width, axis.bothSides(item.box->margins()) + axis.across(item.size));
  }
  return axis.size(length + trailingMargin, width);
}

// ---- layout

// A box that gets just what it has answered keeps that measurement.
void QWBoxLayout::performLayoutWithFrame(CGRect frame) {
  bool isMeasured = lastComputedSize_ != CGSize() && frame.size == lastPreferedSize_;
  if (!isMeasured) frame.size = preferredSizeConstraintToSize(frame.size);
  frame.size = bounded(frame.size, *this);
  setBoxFrameTakingCareOfTransform(frame);
  if (layoutBoxes()) placeChildren();
}

// The part of the free room that lies before what is aligned; the values are those of both alignments.
static CGFloat partBefore(int64_t alignment) { return alignment == 1 ? 0.5 : alignment == 2 ? 1 : 0; }

void QWBoxLayout::placeChildren() {
  Axis axis{stacksVertically()};
  auto frame = this->frame();
  auto room = withoutPadding(frame.size);
  auto at = axis.before(padding()), trailingMargin = 0.0;
  auto all = items(axis.along(lastComputedSize_) < FLT_MAX, trailingMargin);
  for (auto& item : all) {
    item.size = item.box->lastPreferedSize();
    item.at = at + item.spacing;
    at = item.at + axis.along(item.size);
  }
  at += trailingMargin;

  CGFloat parts[] = {partBefore(horizontalAlignment_), partBefore(verticalAlignment_)};
  auto shift = at < axis.along(room) ? (axis.along(frame.size) - at) * parts[axis.isVertical] : 0;
  for (auto& item : all) {
    auto margins = item.box->margins();
    CGSize size{std::max(item.size.width, 0.0), std::max(item.size.height, 0.0)};
    auto free = axis.across(room) - axis.across(size) - axis.bothSides(margins);
    auto across = axis.beside(padding()) + axis.beside(margins) + free * parts[!axis.isVertical];
    auto origin = axis.point(axis.along(frame.origin) + item.at + shift, axis.across(frame.origin) + across);
    auto place = CGRectIntegral({origin, size});
    item.box->setBoxFrameTakingCareOfTransform(place);
    item.box->performLayoutWithFrame(place);
  }
}

static bool registerAliases() {
  for (auto alias : {"VBox", "Vertical"}) QWCascadingTree::registerAliasForKey("QWVerticalBoxLayout", alias);
  for (auto alias : {"HBox", "Horizontal"}) QWCascadingTree::registerAliasForKey("QWHorizontalBoxLayout", alias);
  return true;
}
[[maybe_unused]] static const bool registered = registerAliases();
