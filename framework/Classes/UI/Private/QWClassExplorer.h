// Lists classes by name, so that the user can choose one: the subclasses of a class, or the classes that conform to a
// protocol. The delegate receives the chosen name. The next explorer starts with the last search text and scope.
//
// The explorer can also list saved objects of these classes. For this, the application's delegate implements
// `qwStoreDefaultDomain` and returns the name of the domain that contains them.
#pragma once
#include "framework/Classes/Foundation/Public/Document/Collection/QWArrayCollection.h"
#include "framework/Classes/UI/Public/Table/QWTableCollectionViewController.h"

String modelNameOf(const Object& object);  // null without a `modelName` property that contains a string

class QWClassExplorer : public QWTableCollectionViewController {
  OBJECT(QWClassExplorer, QWTableCollectionViewController)
  void init(const Class* baseClass);  // null stands for all classes
  void init(const Protocol& protocol);
  void postInit() override;

  PROPERTY(Ref<QWArrayCollection>, classesCollection, setClassesCollection)  // all names, in alphabetical order
  PROPERTY(String, className, setClassName)                                  // the name of the base class
  PROPERTY(Object, userInfo, setUserInfo)                                    // for the code that opens the explorer

  void viewWillAppear(bool animated) override;
  void didSearch(const String& text) override;

 private:
  void showClasses(std::vector<Class*> classes);
  Array savedObjects() const;
};
