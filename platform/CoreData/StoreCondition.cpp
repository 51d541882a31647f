#include "platform/CoreData/StoreCondition.h"

#include "platform/CoreData/NSManagedObjectContext.h"
#include "platform/Foundation/Time/NSDate.h"

namespace {

using Condition = std::optional<StoreCondition>;

Condition constant(bool value) { return StoreCondition{value ? "1" : "0", {}}; }

class Comparing {
 public:
  Comparing(const NSComparison& comparison, const NSManagedObjectModel& model)
      : comparison_(comparison), value_(comparison.right.constant), model_(model) {
    if (value_ == NSNull::null()) value_ = nullptr;
  }

  // What the rest of the path leads to, seen from an object of the entity.
  Condition along(std::string_view path, const NSEntityDescription& entity) const {
    if (path.empty()) return compare(identityColumn, entity, nullptr);
    auto dot = std::min(path.find('.'), path.size());
    auto property = entity.property(path.substr(0, dot));
    if (!property) return {};
    bool ends = dot == path.size();
    auto rest = ends ? "" : path.substr(dot + 1);
    if (property->kind == NSPropertyDescription::ToMany)
      return comparison_.matchesAny ? throughMany(*property, rest) : Condition();
    auto column = quoted(property->name);
    if (ends) return compare(column, entity, property);
    return property->destination ? throughOne(column, *property, rest) : Condition();
  }

 private:
  Condition throughOne(const std::string& column, const NSPropertyDescription& relation, std::string_view rest) const {
    auto inner = selection(identityColumn, relation, rest);
    if (!inner) return {};
    inner->sql = column + " IN " + inner->sql;
    // Where the relation leads nowhere, its end is nothing, too, unless one of several is asked for.
    if (!comparison_.matchesAny && nothingFits()) inner->sql = "(" + column + " IS NULL OR " + inner->sql + ")";
    return inner;
  }
  Condition throughMany(const NSPropertyDescription& relation, std::string_view rest) const {
    auto inner = selection(quoted(relation.inverse), relation, rest);
    if (inner) inner->sql = identityColumn + (" IN " + inner->sql);
    return inner;
  }
  Condition selection(const std::string& column, const NSPropertyDescription& relation, std::string_view rest) const {
    auto destination = model_.entityNamed(relation.destination);
    auto inner = destination ? along(rest, *destination) : Condition();
    if (inner) inner->sql = "(SELECT " + column + " FROM " + quoted(destination->name) + " WHERE " + inner->sql + ")";
    return inner;
  }

  bool nothingFits() const {
    return comparison_.relation == NSComparison::Equal ? !value_
                                                       : comparison_.relation == NSComparison::Different && value_;
  }

  Condition compare(const std::string& column, const NSEntityDescription& entity,
                    const NSPropertyDescription* property) const {
    auto target = property ? property->destination : entity.name;
    switch (comparison_.relation) {
      case NSComparison::Equal:
      case NSComparison::Different: {
        bool equal = comparison_.relation == NSComparison::Equal;
        auto argument = stored(value_, property, target);
        if (value_ && !argument) return constant(!equal);
        return StoreCondition{column + (equal ? " IS ?" : " IS NOT ?"), {argument}};
      }
      case NSComparison::In: return within(column, property, target);
      case NSComparison::Matches: return {};
    }
    return {};
  }
  Condition within(const std::string& column, const NSPropertyDescription* property, const char* target) const {
    auto set = as<NSSet>(value_);
    auto list = set ? set->allObjects() : as<NSArray>(value_);
    constexpr size_t mostArguments = 500;
    if (!list || list->count() > mostArguments) return {};
    StoreCondition in{column + " IN (", {}};
    for (auto& element : *list)
      if (auto argument = stored(element, property, target)) {
        in.sql += in.arguments.empty() ? "?" : ",?";
        in.arguments.push_back(argument);
      }
    in.sql += ")";
    return in;
  }

  // The value as the column holds it; empty when no column of that kind can.
  Object stored(const Object& value, const NSPropertyDescription* property, const char* target) const {
    if (target) {
      auto object = as<NSManagedObject>(value);
      return object && isFromHere(*object) && object->entity().name == std::string_view(target)
                 ? box(object->objectID())
                 : Object();
    }
    bool fits = property->kind == NSPropertyDescription::Text ? is<NSString>(value) : is<NSDate>(value);
    return fits ? value : Object();
  }

  // Another store has objects with the same numbers.
  bool isFromHere(const NSManagedObject& object) const {
    auto context = object.managedObjectContext();
    return context && context->persistentStoreCoordinator()->managedObjectModel().get() == &model_;
  }

  const NSComparison& comparison_;
  Object value_;
  const NSManagedObjectModel& model_;
};

}  // namespace

std::string quoted(std::string_view name) { return '"' + std::string(name) + '"'; }

Condition storeCondition(const NSCondition& condition, const NSEntityDescription& entity,
                         const NSManagedObjectModel& model) {
  if (condition.kind == NSCondition::Compares) {
    auto& c = condition.comparison;
    return c.left.isPath && !c.right.isPath ? Comparing(c, model).along(c.left.path, entity) : Condition();
  }
  constexpr size_t mostParts = 500;  // the database has a limit
  if (condition.parts.size() > mostParts) return {};
  bool all = condition.kind == NSCondition::All;
  StoreCondition joined;
  for (auto& part : condition.parts) {
    auto c = storeCondition(part, entity, model);
    if (!c && !all) return {};
    joined.isExact &= c && c->isExact;
    if (!c) continue;
    joined.sql += (joined.sql.empty() ? "(" : all ? " AND " : " OR ") + c->sql;
    joined.arguments.insert(joined.arguments.end(), c->arguments.begin(), c->arguments.end());
  }
  if (joined.sql.empty()) return {};
  joined.sql += ")";
  return joined;
}
