/*
 * Turns a predicate into an SQL condition by recursion. Compound conditions are joined from their
 * translated parts, and a comparison of a key path with a constant goes to a translator that
 * follows the path from entity to entity, wraps each relation in a subquery and ends at a single
 * column. Constants travel as arguments, in the order of their question marks in the text. An
 * empty result means that there is no translation, and the callers pass it on, except that an AND
 * can do without some of its parts.
 */
#include "platform/CoreData/StoreCondition.h"

#include <algorithm>

#include "platform/CoreData/NSManagedObjectContext.h"
#include "platform/Foundation/Time/NSDate.h"

namespace {

using Condition = std::optional<StoreCondition>;

Condition constant(bool value) { return StoreCondition{value ? "1" : "0", {}}; }

class ComparisonTranslator {
 public:
  ComparisonTranslator(const NSComparison& comparison, const NSManagedObjectModel& model)
      : comparison_(comparison), value_(comparison.right.constant), model_(model) {
    // From here on, a null pointer is the only form of null that the translator has to handle.
    if (value_ == NSNull::null()) value_ = nullptr;
  }

  // Returns the condition for a key path that starts at an object of this entity.
  Condition conditionForPath(std::string_view path, const NSEntityDescription& entity) const {
    // The path is empty if it means the object itself, as at the end of ANY actors == x, where the
    // relation was the last key. The property is null then, but the entity's name serves as
    // target, so columnValue doesn't touch the property.
    if (path.empty()) return conditionForColumn(identityColumn, entity, nullptr);
    auto dot = std::min(path.find('.'), path.size());
    auto property = entity.property(path.substr(0, dot));
    if (!property) return {};
    bool isLastKey = dot == path.size();
    auto rest = isLastKey ? "" : path.substr(dot + 1);
    if (property->kind == NSPropertyDescription::ToMany)
      return comparison_.matchesAny ? conditionThroughToMany(*property, rest) : Condition();
    auto column = quoted(property->name);
    if (isLastKey) return conditionForColumn(column, entity, property);
    return property->destination ? conditionThroughToOne(column, *property, rest) : Condition();
  }

 private:
  // For director.name == "Ann", this gives "director" IN (SELECT _id FROM "Person" WHERE "name" IS
  // ?), if Person is the destination of director.
  Condition conditionThroughToOne(const std::string& column, const NSPropertyDescription& relation,
                                  std::string_view rest) const {
    auto inner = subquery(identityColumn, relation, rest);
    if (!inner) return {};
    inner->sql = column + " IN " + inner->sql;
    // If the relation has no object, the value at the end of the path is null, which matches, too. This isn't the case
    // for ANY, which needs at least one object.
    if (!comparison_.matchesAny && matchesNull()) inner->sql = "(" + column + " IS NULL OR " + inner->sql + ")";
    return inner;
  }
  // Goes the opposite way: the subquery collects the inverse column of the matching destination
  // objects, which holds the IDs of their owners. An object without related objects is in no such
  // list and so doesn't match.
  Condition conditionThroughToMany(const NSPropertyDescription& relation, std::string_view rest) const {
    auto inner = subquery(quoted(relation.inverse), relation, rest);
    if (inner) inner->sql = identityColumn + (" IN " + inner->sql);
    return inner;
  }
  Condition subquery(const std::string& column, const NSPropertyDescription& relation, std::string_view rest) const {
    auto destination = model_.entityNamed(relation.destination);
    auto inner = destination ? conditionForPath(rest, *destination) : Condition();
    if (inner) inner->sql = "(SELECT " + column + " FROM " + quoted(destination->name) + " WHERE " + inner->sql + ")";
    return inner;
  }

  // True for == null and for != with a value, the two comparisons that a missing value satisfies.
  bool matchesNull() const {
    return comparison_.relation == NSComparison::Equal ? !value_
                                                       : comparison_.relation == NSComparison::Different && value_;
  }

  Condition conditionForColumn(const std::string& column, const NSEntityDescription& entity,
                               const NSPropertyDescription* property) const {
    auto target = property ? property->destination : entity.name;
    switch (comparison_.relation) {
      case NSComparison::Equal:
      case NSComparison::Different: {
        bool equal = comparison_.relation == NSComparison::Equal;
        auto argument = columnValue(value_, property, target);
        // A value that the column can't hold, such as a date for a text, equals no stored value.
        // So == accepts no object and != accepts all. Without this check, the null argument would
        // find the objects whose column is empty.
        if (value_ && !argument) return constant(!equal);
        // IS and IS NOT treat null as an ordinary value. With = and <>, a comparison with null
        // would be neither true nor false, and != "Ann" would miss objects without a name.
        return StoreCondition{column + (equal ? " IS ?" : " IS NOT ?"), {argument}};
      }
      case NSComparison::In: return conditionForIn(column, property, target);
      case NSComparison::Matches: return {};
    }
    return {};
  }
  Condition conditionForIn(const std::string& column, const NSPropertyDescription* property, const char* target) const {
    auto set = as<NSSet>(value_);
    auto list = set ? set->allObjects() : as<NSArray>(value_);
    constexpr size_t maxArguments = 500;
    // A longer list isn't translated, which limits the number of arguments in the query.
    if (!list || list->count() > maxArguments) return {};
    StoreCondition in{column + " IN (", {}};
    // Elements that the column can't hold are left out, as they can't match. If none remain, the
    // text is IN (), which SQLite accepts and which matches nothing.
    for (auto& element : *list)
      if (auto argument = columnValue(element, property, target)) {
        in.sql += in.arguments.empty() ? "?" : ",?";
        in.arguments.push_back(argument);
      }
    in.sql += ")";
    return in;
  }

  // Returns the value as the column contains it, or null if it can't contain such a value.
  Object columnValue(const Object& value, const NSPropertyDescription* property, const char* target) const {
    // Columns of relations contain the ID of the object, so an object of another entity must not
    // get this far: its ID could equal that of an unrelated object.
    if (target) {
      auto object = as<NSManagedObject>(value);
      return object && isInSameStore(*object) && object->entity().name == std::string_view(target)
                 ? box(object->objectID())
                 : Object();
    }
    bool fits = property->kind == NSPropertyDescription::Text ? is<NSString>(value) : is<NSDate>(value);
    return fits ? value : Object();
  }

  // Objects of other stores can have the same IDs.
  bool isInSameStore(const NSManagedObject& object) const {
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
    // Only a path on the left and a constant on the right are translated, not the reverse or two
    // paths.
    return c.left.isPath && !c.right.isPath ? ComparisonTranslator(c, model).conditionForPath(c.left.path, entity)
                                            : Condition();
  }
  constexpr size_t maxParts = 500;  // SQLite limits the size of a condition
  if (condition.parts.size() > maxParts) return {};
  bool needsAllParts = condition.kind == NSCondition::All;
  StoreCondition joined;
  for (auto& part : condition.parts) {
    auto c = storeCondition(part, entity, model);
    // Leaving out a part of an OR would lose objects that only this part accepts. Leaving out a
    // part of an AND only lets more objects through: if B has no translation, A AND B AND C
    // becomes (A AND C) with isExact false, and the predicate filters the rest.
    if (!c && !needsAllParts) return {};
    joined.isExact &= c && c->isExact;
    if (!c) continue;
    // The parentheses keep an OR together when it becomes part of an AND.
    joined.sql += (joined.sql.empty() ? "(" : needsAllParts ? " AND " : " OR ") + c->sql;
    joined.arguments.insert(joined.arguments.end(), c->arguments.begin(), c->arguments.end());
  }
  // Reached if there are no parts or none of an AND could be translated.
  if (joined.sql.empty()) return {};
  joined.sql += ")";
  return joined;
}
