// Declares the entities of the object store with their attributes, relations and indexes.
#include "platform/CoreData/NSManagedObjectModel.h"

namespace {

using Kind = NSPropertyDescription::Kind;

const NSEntityDescription domain{"QWDomain",
                                 {{"name", Kind::Text},
                                  {"value", Kind::Text},
                                  {"createdAt", Kind::Date},
                                  {"items", Kind::ToMany, "QWItem", "domain", true}},
                                 {{"name"}}};
const NSEntityDescription item{"QWItem",
                               {{"name", Kind::Text},
                                {"createdAt", Kind::Date},
                                {"domain", Kind::ToOne, "QWDomain", "items"},
                                {"attributes", Kind::ToMany, "QWAttribute", "item", true},
                                {"references", Kind::ToMany, "QWItemAttributeReference", "item", true}},
                               {{"name", "domain"}, {"domain"}}};
const NSEntityDescription attribute{"QWAttribute",
                                    {{"name", Kind::Text},
                                     {"value", Kind::Text},
                                     {"createdAt", Kind::Date},
                                     {"item", Kind::ToOne, "QWItem", "attributes"},
                                     {"itemReferences", Kind::ToMany, "QWItemAttributeReference", "attribute", true}},
                                    {{"value", "name"}, {"item"}}};
const NSEntityDescription reference{
    "QWItemAttributeReference",
    {{"item", Kind::ToOne, "QWItem", "references"}, {"attribute", Kind::ToOne, "QWAttribute", "itemReferences"}},
    {{"item"}, {"attribute"}}};

[[maybe_unused]] const bool declared =
    NSManagedObjectModel::declare("Duskwren", {&domain, &item, &attribute, &reference});

}  // namespace
