// Loose values as points, sizes and the other structures of geometry.
#pragma once
#include "platform/CoreLocation/CLLocationCoordinate2D.h"
#include "platform/Foundation/NSValueTransformer.h"
#include "platform/Graphics/CGGeometry.h"
#include "platform/Runtime/Values/Values.h"

// Texts are numbers with one space between them.
CGSize parseStringToCGSize(const String& text);
CGPoint parseStringToCGPoint(const String& text);
CGRect parseStringToCGRect(const String& text);
UIEdgeInsets parseStringToUIEdgeInsets(const String& text);
CLLocationCoordinate2D parseStringToCLCoordinate2D(const String& text);
CGAffineTransform parseStringToCGAffineTransform(const String& text);

CGSize parseDictionaryToCGSize(const Dictionary& dictionary);    // "width", "height"
CGPoint parseDictionaryToCGPoint(const Dictionary& dictionary);  // "x", "y"
CGRect parseDictionaryToCGRect(const Dictionary& dictionary);    // "origin", "size"
UIEdgeInsets parseDictionaryToUIEdgeInsets(const Dictionary& dictionary);
CGAffineTransform parseDictionaryToCGAffineTransform(const Dictionary& d);  // "rotation", "translation", "scale"

// From a text, a dictionary or the boxed structure. Nothing is 10 for sizes and points; NSNull is 0.
CGSize convertCGSizeFromObject(const Object& value);
CGPoint convertCGPointFromObject(const Object& value);
CGRect convertCGRectFromObject(const Object& value);
UIEdgeInsets convertUIEdgeInsetsFromObject(const Object& value);
CLLocationCoordinate2D convertCLLocationCoordinate2DFromObject(const Object& value);
CGAffineTransform convertCGAffineTransformFromObject(const Object& value);

double parseRotationAngleFromObject(const Object& value);  // degrees in, radians out
double degreeToRadian(double degrees);
