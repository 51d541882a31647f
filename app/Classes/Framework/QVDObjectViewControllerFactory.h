// Selects the class of the row that shows an object in a table, and the style of such rows.
//
//   auto factory = QVDObjectViewControllerFactory::factoryWithMappingsWithStyles(
//       rowsFor({{&QVDMovie::theClass(), &QVDMovieRow::theClass()}}), styles);
//
// Feed sources always get a row class of their own. A subclass can select classes by index path.
#pragma once
#include "app/Classes/Framework/QVDObjectController.h"
#include "platform/Runtime/Values/Values.h"

class QWTableViewCellController;

class QVDObjectViewControllerFactory : public NSObject {
  OBJECT(QVDObjectViewControllerFactory, NSObject)
  static Ref<QVDObjectViewControllerFactory> factoryWithMappingsWithStyles(const MutableDictionary& mappings,
                                                                           const Dictionary& styles);
  // Maps classes of objects to classes of rows. If only a base class of an object is found, an entry for the object's
  // own class is added.
  ACCESSORS(MutableDictionary, mappings, setMappings)
  PROPERTY(Dictionary, styles, setStyles)  // by class of row
  PROPERTY(Weak<QVDObjectController>, objectController, setObjectController)

  virtual Class* controllerClassForIndexPath(const IndexPath& path);
  virtual Object styleForIndexPath(const IndexPath& path);
  virtual void initializeControllerAtIndexPath(const Ref<QWTableViewCellController>& /*row*/, const IndexPath&) {}

 private:
  MutableDictionary mappings_;
};

MutableDictionary rowsFor(std::initializer_list<std::pair<Class*, Class*>> classes);
