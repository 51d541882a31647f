// Three pages that show the content of the object store: the domains, the items of a domain, and the attributes of an
// item, which lead to related items. The pages don't update when the store changes.
#pragma once
#include "framework/Classes/UI/Public/Table/Form/QWFormTableViewController.h"

class QWItem;

class QWStoreExplorer : public QWFormTableViewController {
  OBJECT(QWStoreExplorer, QWFormTableViewController)
  void init() override;             // all domains except "whatever", in which objects are looked up by their ID
  void init(const Array& domains);  // contains the names of the domains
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
