// Fills new model objects with sample values, which files define for each class:
//
//   { "QVDMovie" : { "title" : "Alba", "duration" : 5400 } }
//
// A subclass without an entry gets the values of its nearest superclass that has one.
#pragma once
#include "framework/Classes/Foundation/Public/CascadingTree/QWCascadingTree.h"

class QWMockManager : public QWCascadingTree {
  OBJECT(QWMockManager, QWCascadingTree)
  static Ref<QWMockManager> defaultManager();

  // Loads resources of the type "mock". The keywords of an imported file are only resolved by the next load.
  void loadContentOfFileNamed(const String& name);
  bool importContentOfFileNamed(const String& name);
};
