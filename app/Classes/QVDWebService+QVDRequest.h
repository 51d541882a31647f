// The catalogue's addresses, and requests that turn its answers into records.
#pragma once
#include "framework/Classes/Network/QWWebRequest.h"

// The catalogue's interface has grown over the years. Each version has addresses of its own form.
enum QVDCatalogueVersion : int32_t {
  QVDCatalogueVersionOld = 0,
  QVDCatalogueVersionSite = 1,
  QVDCatalogueVersionNew = 3
};

// Empty where a name can't stand in an address. The newest version asks by pages, the others by the parameters alone.
Ref<NSURL> urlForAppsActionsParamParametersAppendAPIKeyApiVersion(const String& apps, const String& actions,
                                                                  const String& param, const Dictionary& parameters,
                                                                  bool appendAPIKey, int32_t apiVersion);
inline Ref<NSURL> urlForAppsActionsParamParametersApiVersion(const String& apps, const String& actions,
                                                             const String& param, const Dictionary& parameters,
                                                             int32_t apiVersion) {
  return urlForAppsActionsParamParametersAppendAPIKeyApiVersion(apps, actions, param, parameters, true, apiVersion);
}

// Not started yet. With an object to complete the answer fills that one; otherwise it becomes a list of new records, as
// many as the maximum allows, or all where it is below 1.
Ref<QWWebRequest>
requestForAppsActionsParamParametersObjectsKeyPathInRawDataMappingsIdentifierObjectToCompleteMaximumNumberOfObjectsApiVersion(
    const String& apps, const String& actions, const String& param, const Dictionary& parameters,
    const String& objectsKeyPath, const String& mappingsIdentifier, const Object& objectToComplete,
    int64_t maximumNumberOfObjects, int32_t apiVersion);
// The same for a part of a list.
Ref<QWWebRequest>
requestForAppsActionsParamParametersRangeObjectsKeyPathInRawDataMappingsIdentifierObjectToCompleteMaximumNumberOfObjectsApiVersion(
    const String& apps, const String& actions, const String& param, const Dictionary& parameters, NSRange range,
    const String& objectsKeyPath, const String& mappingsIdentifier, const Object& objectToComplete,
    int64_t maximumNumberOfObjects, int32_t apiVersion);
