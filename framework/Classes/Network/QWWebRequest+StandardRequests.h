// Requests whose answer becomes model objects, by a mapping definition that was loaded. They are made, not started.
#pragma once
#include "framework/Classes/Network/QWWebRequest.h"

// Reshapes the parsed answer before it is mapped, in the background: picks the list out of its envelope, say.
using QWRawDataTransform = std::function<Object(const Dictionary& answer)>;
using QWMappedCompletion = std::function<void(const Object& value)>;
// Gets whatever arrived. There is no error where the server refused, or the answer is of the wrong kind.
using QWMappedFailure = QWWebRequestCompletion;

// A list of new objects. With a body, it is posted.
Ref<QWWebRequest> requestForObjectsWithUrlParamsBodyMappingContextIdentifierTransformRawDataCompletionError(
    const Ref<NSURL>& url, const Dictionary& params, const Data& body, const String& mappingIdentifier,
    const QWRawDataTransform& transform, const QWMappedCompletion& completion, const QWMappedFailure& failure);

// Fills an object that is there already: on the main thread, just before the completion.
Ref<QWWebRequest> requestForObjectUrlParamsBodyMappingContextIdentifierTransformRawDataCompletionError(
    const Object& object, const Ref<NSURL>& url, const Dictionary& params, const Data& body,
    const String& mappingIdentifier, const QWRawDataTransform& transform, const QWMappedCompletion& completion,
    const QWMappedFailure& failure);
