// Records in the object store.
#pragma once
#include "framework/Classes/Foundation/Public/Document/LivingObjects.h"

class QWObject;

// Saves the record, and those that it refers to and that were not yet saved; all of them when it is recursive. Nothing
// is on the disk until the store's manager saves.
void saveObjectToDomainNamed(const Ref<QWObject>& object, const String& domain);
void saveObjectToDomainNamedRecursive(const Ref<QWObject>& object, const String& domain, bool recursive);
void removeObjectFromDomainNamed(const Ref<QWObject>& object, const String& domain);  // those that it refers to stay

Object loadObjectWithUniqueId(const String& uniqueId);  // the living one, or else one made from what was saved
