// Classes to choose from, by their names: those of one kind, or those that follow a protocol. The delegate is told the
// name that was chosen. What was searched for last, and where, is there again in the next explorer.
//
// Records of these classes can be chosen instead, where the application's delegate answers qwStoreDefaultDomain with
// the name of the domain in which they are saved.
#pragma once
#include "framework/Classes/Foundation/Public/Document/Collection/QWArrayCollection.h"
#include "framework/Classes/UI/Public/Table/QWTableCollectionViewController.h"

String modelNameOf(const Object& object);  // nothing where it has no property of that name

class QWClassExplorer : public QWTableCollectionViewController {
  OBJECT(QWClassExplorer, QWTableCollectionViewController)
  void init(const Class* baseClass);  // none stands for all classes
  void init(const Protocol& protocol);
  void postInit() override;

  PROPERTY(Ref<QWArrayCollection>, classesCollection, setClassesCollection)  // all names, in the order of the alphabet
  PROPERTY(String, className, setClassName)                                  // of the base class
  PROPERTY(Object, userInfo, setUserInfo)                                    // for whoever opens it

  void viewWillAppear(bool animated) override;
  void didSearch(const String& text) override;

 private:
  void listClasses(std::vector<Class*> classes);
  Array savedObjects() const;
};
