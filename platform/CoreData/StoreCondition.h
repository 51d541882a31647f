// A predicate as a condition of SQL, as far as the database can decide it.
#pragma once
#include <optional>

#include "platform/CoreData/NSManagedObjectModel.h"
#include "platform/Foundation/Text/NSPredicate.h"

inline constexpr char identityColumn[] = "_id";

struct StoreCondition {
  std::string sql;
  std::vector<Object> arguments;  // never part of the text
  // False when it lets more objects through than the predicate does: that one has to look at them, too.
  bool isExact = true;
};

// Nothing where the database would have to know more than it does.
std::optional<StoreCondition> storeCondition(const NSCondition& condition, const NSEntityDescription& entity,
                                             const NSManagedObjectModel& model);

std::string quoted(std::string_view name);  // of a table or a column
