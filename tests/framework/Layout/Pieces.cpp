/*
 * Gives two kinds of view a size that follows from plain numbers, and joins them into trees whose
 * frames can be worked out by hand. Static initialization attaches the layout boxes to the view
 * classes. After that the builders only create objects, and their calls nest because they return
 * the node. A finished tree goes into viewOf, the caller lays it out, and framesIn then reads the
 * frames.
 */
#include "tests/framework/Layout/Pieces.h"

IMPLEMENT(WordsLabel)
IMPLEMENT(BlockView)

namespace {
struct WordsBox : LabelLayoutBox {
  using LabelLayoutBox::LabelLayoutBox;
  // Breaks lines greedily. For widths 60, 60, 60, 60 and a limit of 160, the third word would
  // reach 180, so the result is 120 x 40. A word wider than the limit stays alone on its line, and
  // the result is then wider than the limit.
  CGSize textSize(CGFloat limit) override {
    double widest = 0, used = 0, lines = 1;
    for (auto word : static_cast<WordsLabel&>(view()).words) {
      if (used && used + word > limit) ++lines, used = 0;
      used += word;
      widest = std::max(widest, used);
    }
    return {widest, lines * 20};
  }
};
struct BlockBox : ViewLayoutBox {
  using ViewLayoutBox::ViewLayoutBox;
  CGSize measureWithoutChildren(CGSize) override {
    auto& block = static_cast<BlockView&>(view());
    ++block.measurements;
    return block.size;
  }
};
const bool extended = WordsLabel::theClass().extend({newLayoutBox.implementedBy<newLayoutBoxOf<WordsBox>>()}) &&
                      BlockView::theClass().extend({newLayoutBox.implementedBy<newLayoutBoxOf<BlockBox>>()});

template <class T>
Object stack(std::initializer_list<Object> children, UIEdgeInsets padding) {
  auto box = make<T>();
  box->setPadding(padding);
  for (auto& child : children) box->addLayoutBox(child);
  return box;
}
// Goes depth first, writing a child before its descendants. The shared text tells whether a
// separator is needed.
void write(const QWLayoutBoxProtocol& node, std::string& text) {
  for (auto child : node.children()) {
    auto f = child->frame();
    text +=
        (text.empty() ? "" : ", ") + format("%g %g %g %g", f.origin.x, f.origin.y, f.size.width, f.size.height)->utf8();
    write(*child, text);
  }
}
}  // namespace

Object words(std::vector<double> widths) {
  auto label = make<WordsLabel>();
  label->words = std::move(widths);
  return label;
}
Object block(double width, double height) {
  auto view = make<BlockView>();
  view->size = {width, height};
  return view;
}
Object space() { return make<QWLayoutFlexibleSpace>(); }
Object column(std::initializer_list<Object> children, UIEdgeInsets padding) {
  return stack<QWVerticalBoxLayout>(children, padding);
}
Object row(std::initializer_list<Object> children, UIEdgeInsets padding) {
  return stack<QWHorizontalBoxLayout>(children, padding);
}
Object margins(UIEdgeInsets margins, const Object& node) {
  layoutBoxOf(node)->setMargins(margins);
  return node;
}
Ref<UIView> viewOf(CGSize size, const Object& node, UIEdgeInsets padding) {
  auto view = make<UIView>(CGRect{{}, size});
  layoutBox(view).setSizeToFitLayoutBoxes(false);
  layoutBox(view).setPadding(padding);
  layoutBox(view).addLayoutBox(node);
  return view;
}
std::string framesIn(const Ref<UIView>& root) {
  std::string text;
  write(layoutBox(root), text);
  return text;
}
