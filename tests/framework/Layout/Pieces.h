// Layout trees whose sizes a reader can work out:
//
//   column({words({60, 60}), space(), block(50, 20)})
#pragma once
#include <cmath>

#include "framework/Classes/Layout/ContentLayoutBox.h"
#include "framework/Classes/Layout/QWBoxLayout.h"
#include "framework/Classes/Layout/QWLayoutFlexibleSpace.h"
#include "platform/Runtime/Values/Values.h"

// A label whose words are as wide as given, with nothing between them, in lines of 20.
class WordsLabel : public UILabel {
  OBJECT(WordsLabel, UILabel)
  std::vector<double> words;
};
// A view that wants just that size.
class BlockView : public UIView {
  OBJECT(BlockView, UIView)
  CGSize size;
  int asked = 0;
};

Object words(std::vector<double> widths);
Object block(double width, double height);
Object space();
Object column(std::initializer_list<Object> children, UIEdgeInsets padding = {});
Object row(std::initializer_list<Object> children, UIEdgeInsets padding = {});
Object margins(UIEdgeInsets margins, const Object& node);
// A view with the node in it. It keeps its size.
Ref<UIView> viewOf(CGSize size, const Object& node, UIEdgeInsets padding = {});

// "x y width height" of each node in the tree, those of the root left out.
std::string framesIn(const Ref<UIView>& root);
