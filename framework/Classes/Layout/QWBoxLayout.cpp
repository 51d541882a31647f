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
  CGFloat least = 0;       // the length that it can do with
  bool isSettled = false;  // it has the length that it wants
  CGFloat at = 0;
};

// Without a limit there is nothing that spaces could share: they are left out, and the margins beside them count.
std::vector<QWBoxLayout::Item> QWBoxLayout::visibleItems(bool withSpaces, CGFloat& trailingMargin) const {
  Axis axis{stacksVertically()};
  std::vector<Item> all;
  const QWLayoutBoxProtocol* previous = nullptr;
  for (auto child : children()) {
    if (child->hidden()) continue;
    auto margin = axis.before(child->margins());
    if (previous) {
      bool afterSpace = previous->isFlexibleSpace();
      margin = afterSpace ? (withSpaces ? 0 : margin) : std::max(margin, axis.after(previous->margins()));
    }
    previous = child;
    bool isSpace = child->isFlexibleSpace();
    if (!isSpace || withSpaces) all.push_back({child, isSpace, isSpace ? 0 : margin});
  }
  trailingMargin = previous ? axis.after(previous->margins()) : 0;
  return all;
}

// ---- measuring

// One measurement of the children. Each is asked what it wants; who can have that gets it, and the others share the
// rest.
class QWBoxLayout::Measurement {
 public:
  Measurement(const QWBoxLayout& box, CGSize inner)
      : axis_{box.stacksVertically()},
        inner_(inner),
        isBounded_(axis_.along(inner) < FLT_MAX),
        all_(box.visibleItems(isBounded_, trailingMargin_)),
        left_(axis_.along(inner)) {}

  // Answers what the children take together, and leaves on each the size that it will have.
  CGSize sizes() {
    askAll();
    settle();
    return share();
  }
  // The same with nothing for flexible spaces, at any depth.
  CGSize leastSizes() const {
    CGFloat length = trailingMargin_, width = 0;
    for (auto& item : all_) {
      if (item.isSpace) continue;
      auto least = leastSize(item);
      length += item.spacing + axis_.along(least);
      width = std::max(width, axis_.bothSides(item.box->margins()) + axis_.across(least));
    }
    return axis_.size(length, width);
  }

 private:
  void ask(Item& item, CGFloat length) {
    auto room = axis_.across(inner_) - axis_.bothSides(item.box->margins());
    auto constraint = axis_.size(length, std::min(room, axis_.across(item.box->maximumSize())));
    item.size = item.box->withoutInfiniteLengths(item.box->preferredSizeConstraintToSize(constraint));
    item.box->setLastPreferedSize(item.size);
  }

  static CGSize leastSize(const Item& item) {
    auto least = item.box->leastSize();
    return {std::min(least.width, item.size.width), std::min(least.height, item.size.height)};
  }

  void askAll() {
    for (auto& item : all_) {
      left_ -= item.spacing;
      auto fixed = axis_.along(item.box->maximumSize());
      if (item.isSpace) {
        ++spaces_;
      } else if (fixed == axis_.along(item.box->minimumSize())) {
        ask(item, fixed);
        item.size = axis_.size(fixed, axis_.across(item.size));
        item.isSettled = true;
        left_ -= fixed;
      } else {
        ask(item, axis_.along(inner_));
        wanted_ += axis_.along(item.size);
        least_ += item.least = axis_.along(leastSize(item));
        ++waiting_;
      }
    }
    left_ -= trailingMargin_;
  }

  // Where not all can have what they want, spaces in other stacks give way first. Then who wants no more than an equal
  // share leaves more for the others.
  void settle() {
    fits_ = wanted_ <= left_;
    bool fitsWithoutSpaces = least_ <= left_;
    for (auto& item : all_) {
      if (item.isSettled || item.isSpace) continue;
      auto length = axis_.along(item.size), most = axis_.along(item.box->maximumSize());
      auto share = left_ / double(waiting_);
      item.isSettled = fits_ || (fitsWithoutSpaces && length == item.least) || (length < share && most == FLT_MAX) ||
                       (length <= share && most == length);
      if (!item.isSettled) continue;
      left_ -= length;
      least_ -= item.least;
      --waiting_;
    }
  }
  // An equal one, unless all that wait can have what they need by now.
  CGFloat shareOf(const Item& item, int64_t sharing) {
    auto share = std::max(std::trunc(left_ / double(sharing)), 0.0);
    bool fits = !item.isSpace && least_ <= left_;
    least_ -= item.least;
    return fits ? std::max(item.least, std::min(share, left_ - least_)) : share;
  }

  CGSize share() {
    CGFloat length = trailingMargin_, width = 0;
    auto sharing = fits_ ? spaces_ : waiting_;
    for (auto& item : all_) {
      if (item.isSettled) {
        // It is not measured again in that size. Stacks see to that themselves.
        if (!is<QWBoxLayout>(&item.box->object())) item.box->setLastComputedSize(item.size);
        item.box->setLastPreferedSize(item.size);
      } else if (item.isSpace && !fits_) {
        ask(item, 0);
      } else {
        ask(item, isBounded_ ? shareOf(item, sharing--) : FLT_MAX);
        left_ -= axis_.along(item.size);
      }
      item.box->setAllottedSize(item.size);
      length += item.spacing + axis_.along(item.size);
      width = std::max(width, axis_.bothSides(item.box->margins()) + axis_.across(item.size));
    }
    return axis_.size(length, width);
  }

  const Axis axis_;
  const CGSize inner_;
  const bool isBounded_;
  CGFloat trailingMargin_ = 0;
  std::vector<Item> all_;
  CGFloat left_, wanted_ = 0, least_ = 0;
  int64_t spaces_ = 0, waiting_ = 0;  // of those without a fixed length
  bool fits_ = true;
};

CGSize QWBoxLayout::preferredSizeConstraintToSize(CGSize size) {
  bool isEmpty = !layoutBoxes() || !layoutBoxes()->count();
  if (isEmpty && sizeToFitLayoutBoxes_) return least_ = {};
  auto inner = withoutPadding(withinLimits(size));
  if (inner != lastComputedSize_) {
    lastComputedSize_ = inner;
    Measurement children(*this, inner);
    auto content = children.sizes();
    content = {std::min(content.width, inner.width), std::min(content.height, inner.height)};
    lastPreferedSize_ = needed_ = withinLimits(withPadding(withinLimits(content)));
    least_ = withinLimits(withPadding(children.leastSizes()));
  }
  if (!sizeToFitLayoutBoxes_) lastPreferedSize_ = size;  // limits may have made one inner size of several
  return lastPreferedSize_;
}

// ---- layout

// Places are on whole points, which may add one at each edge.
static bool isRounded(CGFloat length, CGFloat wanted) { return wanted <= length && length < wanted + 2; }

// A box that gets what it has answered keeps that measurement.
void QWBoxLayout::performLayoutWithFrame(CGRect frame) {
  bool isMeasured = lastComputedSize_ != CGSize() && isRounded(frame.size.width, lastPreferedSize_.width) &&
                    isRounded(frame.size.height, lastPreferedSize_.height);
  frame.size = withoutInfiniteLengths(isMeasured ? lastPreferedSize_ : preferredSizeConstraintToSize(frame.size));
  setBoxFrameTakingCareOfTransform(frame);
  if (layoutBoxes()) positionChildren();
}

// The part of the free room that lies before what is aligned; the values are those of both alignments.
static CGFloat partBefore(int64_t alignment) { return alignment == 1 ? 0.5 : alignment == 2 ? 1 : 0; }

void QWBoxLayout::positionChildren() {
  Axis axis{stacksVertically()};
  auto frame = this->frame();
  auto room = withoutPadding(frame.size);
  auto at = axis.before(padding()), trailingMargin = 0.0;
  auto all = visibleItems(axis.along(lastComputedSize_) < FLT_MAX, trailingMargin);
  for (auto& item : all) {
    item.size = item.box->allottedSize();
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
