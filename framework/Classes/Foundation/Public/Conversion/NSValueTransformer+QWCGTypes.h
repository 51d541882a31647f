// Converts strings, dictionaries and other values to points, sizes and other geometric structures.
#pragma once
#include "platform/CoreLocation/CLLocationCoordinate2D.h"
#include "platform/Foundation/NSValueTransformer.h"
#include "platform/Graphics/CGGeometry.h"
#include "platform/Runtime/Values/Values.h"

// The numbers in the string are separated by one space: "10 20".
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

// `value` is a string, a boxed structure or, except for coordinates, a dictionary. If it is null, points and sizes are
// (10, 10), and a rectangle has this size. If it is NSNull, the result is the default value of the structure.
CGSize convertCGSizeFromObject(const Object& value);
CGPoint convertCGPointFromObject(const Object& value);
CGRect convertCGRectFromObject(const Object& value);
UIEdgeInsets convertUIEdgeInsetsFromObject(const Object& value);
CLLocationCoordinate2D convertCLLocationCoordinate2DFromObject(const Object& value);
CGAffineTransform convertCGAffineTransformFromObject(const Object& value);

double parseRotationAngleFromObject(const Object& value);  // converts degrees to radians
double degreeToRadian(double degrees);
