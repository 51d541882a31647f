// One of several layouts that a view can change between: its boxes, and what it sets on the view.
#pragma once
#include "framework/Classes/Layout/QWLayoutBox.h"

class QWLayoutDescription : public NSObject {
  OBJECT(QWLayoutDescription, NSObject)
  void init() override { layoutBoxes_ = make<QWArrayCollection>(); }

  PROPERTY(String, name, setName)
  PROPERTY(Ref<QWArrayCollection>, layoutBoxes, setLayoutBoxes)
  PROPERTY(Dictionary, viewAttributes, setViewAttributes)  // by the names of the view's properties
};
