// Builds layout trees whose sizes are easy to calculate:
//
//   column({words({60, 60}), space(), block(50, 20)})
#pragma once
#include <cmath>

#include "framework/Classes/Layout/ContentLayoutBox.h"
#include "framework/Classes/Layout/QWBoxLayout.h"
#include "framework/Classes/Layout/QWLayoutFlexibleSpace.h"
#include "platform/Runtime/Values/Values.h"

// A label whose words have the given widths, without spaces between them, in lines that are 20 points high.
class WordsLabel : public UILabel {
  OBJECT(WordsLabel, UILabel)
  std::vector<double> words;
};
// A view with a fixed preferred size.
class BlockView : public UIView {
  OBJECT(BlockView, UIView)
  CGSize size;
  int measurements = 0;
};

Object words(std::vector<double> widths);
Object block(double width, double height);
Object space();
Object column(std::initializer_list<Object> children, UIEdgeInsets padding = {});
Object row(std::initializer_list<Object> children, UIEdgeInsets padding = {});
Object margins(UIEdgeInsets margins, const Object& node);
// Returns a view of a fixed size that contains the node.
Ref<UIView> viewOf(CGSize size, const Object& node, UIEdgeInsets padding = {});

// Returns "x y width height" of each node in the tree, except for the root.
std::string framesIn(const Ref<UIView>& root);
