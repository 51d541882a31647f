// Three pages to look through the object store: its domains, the items of one, and the attributes of an item, which
// lead to other items. Each shows what the store held when the page was made.
#pragma once
#include "framework/Classes/UI/Public/Table/Form/QWFormTableViewController.h"

class QWItem;

class QWStoreExplorer : public QWFormTableViewController {
  OBJECT(QWStoreExplorer, QWFormTableViewController)
  void init() override;             // all domains, but for the one in which records are looked up
  void init(const Array& domains);  // by their names
};

class QWStoreDomainExplorer : public QWFormTableViewController {
  OBJECT(QWStoreDomainExplorer, QWFormTableViewController)
  void init(const String& domain);
  void init(const Array& items);
};

class QWStoreItemExplorer : public QWFormTableViewController {
  OBJECT(QWStoreItemExplorer, QWFormTableViewController)
  void init(const Ref<QWItem>& item);
};
