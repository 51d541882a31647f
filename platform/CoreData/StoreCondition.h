// Translates predicates to SQL conditions, as far as the database can evaluate them.
#pragma once
#include <optional>

#include "platform/CoreData/NSManagedObjectModel.h"
#include "platform/Foundation/Text/NSPredicate.h"

inline constexpr char identityColumn[] = "_id";

struct StoreCondition {
  std::string sql;
  std::vector<Object> arguments;  // passed to the query separately, never as part of the SQL text
  // False if the condition may accept more objects than the predicate, which must then filter the result.
  bool isExact = true;
};

// Returns no value if the predicate can't be translated.
std::optional<StoreCondition> storeCondition(const NSCondition& condition, const NSEntityDescription& entity,
                                             const NSManagedObjectModel& model);

std::string quoted(std::string_view name);  // quotes the name of a table or column
