// Creates requests whose responses are converted to model objects with a loaded mapping definition. Call `start` to
// send them.
#pragma once
#include "framework/Classes/Network/QWWebRequest.h"

// Changes the parsed response before it is mapped, for example to return only the list inside it. Called on a
// background thread.
using QWRawDataTransform = std::function<Object(const Dictionary& answer)>;
using QWMappedCompletion = std::function<void(const Object& value)>;
// Receives the response after the QWRawDataTransform. `error` is null if the server sent an error status or a response
// of the wrong type.
using QWMappedFailure = QWWebRequestCompletion;

// Creates a list of new objects from the response. If there is a body, the request is a POST.
Ref<QWWebRequest> requestForObjectsWithUrlParamsBodyMappingContextIdentifierTransformRawDataCompletionError(
    const Ref<NSURL>& url, const Dictionary& params, const Data& body, const String& mappingIdentifier,
    const QWRawDataTransform& transform, const QWMappedCompletion& completion, const QWMappedFailure& failure);

// Sets the properties of an existing object from the response. This happens on the main thread, just before
// `completion` is called.
Ref<QWWebRequest> requestForObjectUrlParamsBodyMappingContextIdentifierTransformRawDataCompletionError(
    const Object& object, const Ref<NSURL>& url, const Dictionary& params, const Data& body,
    const String& mappingIdentifier, const QWRawDataTransform& transform, const QWMappedCompletion& completion,
    const QWMappedFailure& failure);
