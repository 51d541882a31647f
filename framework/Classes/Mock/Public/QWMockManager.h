// Gives new model objects made-up values, by class:
//
//   { "QVDMovie" : { "title" : "Alba", "duration" : 5400 } }
//
// A subclass without an entry gets the values of its nearest superclass that has one.
#pragma once
#include "framework/Classes/Foundation/Public/CascadingTree/QWCascadingTree.h"

class QWMockManager : public QWCascadingTree {
  OBJECT(QWMockManager, QWCascadingTree)
  static Ref<QWMockManager> defaultManager();

  // Files of the type "mock", found by name. An imported one is made ready by the next load.
  void loadContentOfFileNamed(const String& name);
  bool importContentOfFileNamed(const String& name);
};
