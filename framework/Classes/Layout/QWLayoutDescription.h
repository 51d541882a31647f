// One of several alternative layouts of a view, with its boxes and the view properties that it sets.
#pragma once
#include "framework/Classes/Layout/QWLayoutBox.h"

class QWLayoutDescription : public NSObject {
  OBJECT(QWLayoutDescription, NSObject)
  void init() override { layoutBoxes_ = make<QWArrayCollection>(); }

  PROPERTY(String, name, setName)
  PROPERTY(Ref<QWArrayCollection>, layoutBoxes, setLayoutBoxes)
  PROPERTY(Dictionary, viewAttributes, setViewAttributes)  // values for properties of the view, by property name
};
