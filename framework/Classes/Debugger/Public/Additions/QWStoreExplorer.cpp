#include "framework/Classes/Debugger/Public/Additions/QWStoreExplorer.h"

#include "framework/Classes/CoreData/NSManagedObjectContext+QWNSManagedObjectContextRequestsAdditions.h"
#include "framework/Classes/CoreData/QWStore.h"
#include "framework/Classes/UI/Public/Table/Form/QWFormSection.h"
#include "framework/Classes/UI/Public/Table/TableViewCellController/Additions/QWTableViewCellController+Menus.h"

IMPLEMENT(QWStoreExplorer)
IMPLEMENT(QWStoreDomainExplorer)
IMPLEMENT(QWStoreItemExplorer)

// Fills the form with a row for each listed object.
template <class T>
static void addRows(QWFormTableViewController& form, const Array& listed,
                    Ref<QWTableViewCellController> (*rowFor)(const Ref<T>&)) {
  form.setStyle(UITableViewStylePlain);
  std::vector<Object> rows;
  for (auto& each : listed->copied()) rows.push_back(rowFor(as<T>(each)));
  form.addSections(arrayOf(QWFormSection::sectionWithCellControllers(make<NSArray>(std::move(rows)))));
}

// ---- domains

static Ref<QWTableViewCellController> rowForDomain(const String& name) {
  return cellControllerWithTitleAction(name, [=](auto& row) { pushFromRow(row, make<QWStoreDomainExplorer>(name)); });
}
static Array namesOfDomains() {
  auto domains = fetchObjectsForEntityForNamePredicateSortedByRange(QWStore::storeCoreDataManager()->objectContext(),
                                                                    "QWDomain", nullptr, nullptr, {0, INT32_MAX});
  std::vector<Object> names;
  for (auto& domain : domains)
    if (auto name = as<QWDomain>(domain)->name(); name && !name->isEqualToString("whatever")) names.push_back(name);
  return make<NSArray>(std::move(names));
}
void QWStoreExplorer::init() { init(namesOfDomains()); }
void QWStoreExplorer::init(const Array& domains) {
  super::init();
  setTitle("Domains");
  addRows(*this, domains, rowForDomain);
}

// ---- items

static Ref<QWTableViewCellController> rowForItem(const Ref<QWItem>& item) {
  auto type = item->attributeNamedCreateIfNotFound("@class", false);
  auto title = type ? format("[%@] %@", type->value(), item->name()) : item->name();
  return cellControllerWithTitleSubtitleAction(title, format("%@", item->createdAt()),
                                               [=](auto& row) { pushFromRow(row, make<QWStoreItemExplorer>(item)); });
}
void QWStoreDomainExplorer::init(const String& domain) {
  init(QWStore::storeWithDomainName(domain)->fetchItems());
  setTitle("Items");
}
void QWStoreDomainExplorer::init(const Array& items) {
  super::init();
  addRows(*this, items, rowForItem);
}

// ---- attributes

static Ref<QWTableViewCellController> rowForAttribute(const Ref<QWAttribute>& attribute) {
  auto name = attribute->name();
  if (auto value = attribute->value()) return cellControllerWithTitleSubtitleAction(name, value, nullptr);
  auto count = format("%lu", attribute->itemReferences()->count());
  return cellControllerWithTitleSubtitleAction(name, count, [=](auto& row) {
    auto page = make<QWStoreDomainExplorer>(attribute->items());
    page->setTitle(name);
    pushFromRow(row, page);
  });
}
void QWStoreItemExplorer::init(const Ref<QWItem>& item) {
  super::init();
  setTitle("Attributes");
  addRows(*this, item->attributes()->allObjects(), rowForAttribute);
  as<QWFormSection>(sectionAtIndex(0))
      ->insertCellControllerAtIndex(
          cellControllerWithTitleSubtitleAction("item address", format("%p", item.root()), nullptr), 0);
}
