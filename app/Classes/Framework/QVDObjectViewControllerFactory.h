// Which kind of row an object table shows for an object, and the style of these rows.
//
//   auto factory = QVDObjectViewControllerFactory::factoryWithMappingsWithStyles(
//       rowsFor({{&QVDMovie::theClass(), &QVDMovieRow::theClass()}}), styles);
//
// The table's feed source always has a row of its own. Tables of fixed sections derive from it.
#pragma once
#include "app/Classes/Framework/QVDObjectController.h"
#include "platform/Runtime/Values/Values.h"

class QWTableViewCellController;

class QVDObjectViewControllerFactory : public NSObject {
  OBJECT(QVDObjectViewControllerFactory, NSObject)
  static Ref<QVDObjectViewControllerFactory> factoryWithMappingsWithStyles(const MutableDictionary& mappings,
                                                                           const Dictionary& styles);
  // From classes of objects to those of rows. It is written to: classes that are found through a base stand in it from
  // then on.
  ACCESSORS(MutableDictionary, mappings, setMappings)
  PROPERTY(Dictionary, styles, setStyles)  // from classes of rows
  PROPERTY(Weak<QVDObjectController>, objectController, setObjectController)

  virtual Class* controllerClassForIndexPath(const IndexPath& path);
  virtual Object styleForIndexPath(const IndexPath& path);
  virtual void initializeControllerAtIndexPath(const Ref<QWTableViewCellController>& /*row*/, const IndexPath&) {}

 private:
  MutableDictionary mappings_;
};

MutableDictionary rowsFor(std::initializer_list<std::pair<Class*, Class*>> classes);
