/*
 * Writes and reads properties of platform classes through their descriptors, key-value coding and
 * QWProperty, and checks how text, dictionaries and lists turn into native values and back. The
 * tests for child lists run once for views and once for layers: Tree gives them the name of the
 * list and the way to add a child, so both kinds must behave alike. Elements that can't be
 * converted are skipped with a log message, so a Log has to exist before the call that is expected
 * to write it.
 */
#include <gtest/gtest.h>

#include "framework/Classes/Foundation/Public/Conversion/NSObject+QWValueTransformer.h"
#include "framework/Classes/Foundation/Public/Conversion/NSValueTransformer+QWAddition.h"
#include "framework/Classes/Foundation/Public/Runtime/NSObject+QWRuntime.h"
#include "framework/Classes/Foundation/Public/Runtime/QWPropertyExtendedAttributes.h"
#include "framework/Classes/Styles/NSObject+QWStyle.h"
#include "platform/CoreAnimation/CAEmitterLayer.h"
#include "platform/Foundation/Web/NSURL.h"
#include "platform/Graphics/CIFilter.h"
#include "platform/Graphics/UIGraphics.h"
#include "platform/MapKit/MKMapView.h"
#include "platform/UIKit/Bars/UINavigationBar.h"
#include "platform/UIKit/Bars/UIToolbar.h"
#include "platform/UIKit/Controls/UISegmentedControl.h"
#include "platform/UIKit/Device/UIDevice.h"
#include "platform/UIKit/Device/UIScreen.h"
#include "platform/UIKit/Lists/UITableViewCell.h"
#include "platform/UIKit/Text/UITextField.h"
#include "platform/UIKit/Text/UITextView.h"
#include "platform/UIKit/Views/UIActivityIndicatorView.h"
#include "tests/Folder.h"
#include "tests/Log.h"

namespace {

// A set refuses a name that it already holds, which reveals properties listed by both a class and
// its superclass. The last check makes sure that inherited names such as "frame" and the label's
// own such as "text" are both there.
TEST(PlatformProperties, AreListedOnce) {
  std::set<std::string> names;
  for (auto& name : *allPropertyNamesForClass(UILabel::theClass()))
    EXPECT_TRUE(names.insert(as<NSString>(name)->utf8()).second) << as<NSString>(name)->utf8();
  EXPECT_TRUE(names.contains("frame") && names.contains("text"));
}

TEST(PlatformProperties, AreSetAndReadByLabel) {
  // Several labels may share one number, so converting back can give another label than the one
  // written: Alphabet and ASCIICapable are both 1. Flags are combined, so 18 is 2 for the width
  // plus 16 for the height, and 10 is 2 for the width plus 8 for the top margin.
  struct {
    Object object;
    const char *property, *label;
    int64_t value;
    const char* written;  // the text to which the property converts back, "*" for any text, or null for `label`
  } cases[] = {
      {make<UIView>(), "contentMode", "UIViewContentModeScaleAspectFit", 1, nullptr},
      {make<UIView>(), "autoresizingMask", "UIViewAutoresizingFlexibleSize", 18, "*"},
      {make<UIView>(), "autoresizingMask", "UIViewAutoresizingFlexibleWidth|UIViewAutoresizingFlexibleTopMargin", 10,
       "*"},
      {make<UILabel>(), "lineBreakMode", "NSLineBreakByTruncatingTail", 4, "UILineBreakModeTailTruncation"},
      {make<UILabel>(), "textAlignment", "UITextAlignmentRight", 2, nullptr},
      {make<UITextField>(), "keyboardType", "UIKeyboardTypeAlphabet", 1, "UIKeyboardTypeASCIICapable"},
      {make<UITextField>(), "returnKeyType", "UIReturnKeyDone", 9, nullptr},
      {make<UITextField>(), "clearButtonMode", "UITextFieldViewModeAlways", 3, nullptr},
      {make<UITextView>(), "dataDetectorTypes", "UIDataDetectorTypeAll", -1, nullptr},
      {make<UITableViewCell>(), "editingAccessoryType", "UITableViewCellAccessoryCheckmark", 3, nullptr},
      {make<UISegmentedControl>(), "segmentedControlStyle", "UISegmentedControlStyleBar", 2, nullptr},
      {make<UISegmentedControl>(), "contentVerticalAlignment", "UIControlContentVerticalAlignmentFill", 3, nullptr},
      {make<UIActivityIndicatorView>(), "activityIndicatorViewStyle", "UIActivityIndicatorViewStyleGray", 2, nullptr},
      {make<UINavigationBar>(), "barStyle", "UIBarStyleBlackOpaque", 1, "UIBarStyleBlack"},
      {make<UIToolbar>(), "barStyle", "UIBarStyleBlackTranslucent", 2, nullptr},
      {make<UIBarButtonItem>(), "systemItem", "UIBarButtonSystemItemPageCurl", 23, nullptr},
      {make<MKMapView>(), "mapType", "MKMapTypeHybrid", 2, nullptr},
  };
  for (auto& c : cases) {
    auto property = make<QWProperty>(c.object, c.property);
    transformInProperty(c.label, property);
    // Reading as a signed number makes a mask with all bits set appear as -1, as for
    // UIDataDetectorTypeAll.
    EXPECT_EQ(unboxed<int64_t>(c.object->valueForKey(c.property)), c.value) << c.label;
    auto written = as<NSString>(transformPropertyToClass(property, &NSString::theClass()));
    // The conversion back has already run here, so it must work for these cases too, even though
    // its text isn't compared.
    if (c.written && *c.written == '*') continue;
    EXPECT_EQ(written->utf8(), c.written ? c.written : c.label);
  }
}

TEST(PlatformProperties, KnowTheLabelsOfTheDevice) {
  auto device = UIDevice::currentDevice();
  auto idiom = propertyDescriptorForKeyPath(device, "userInterfaceIdiom");
  // The attributes are requested for an instance, and their enum descriptor maps each label to its
  // boxed number.
  auto labels = idiom->extendedAttributesForInstance(device).enumDescriptor();
  EXPECT_TRUE(equal(labels->valuesAndLabels()["UIUserInterfaceIdiomUnspecified"], box(-1)));
  // The path leads from the device on to the screen, and both the value and the descriptor must be
  // found across that step.
  EXPECT_TRUE(equal(device->valueForKeyPath("mainScreen.nativeBounds"), box(UIScreen::mainScreen()->nativeBounds())));
  EXPECT_TRUE(propertyDescriptorForKeyPath(device, "mainScreen.nativeBounds"));
}

TEST(PlatformProperties, AcceptTheConstantsOfLayers) {
  auto layer = make<CAEmitterLayer>();
  // The names of the constants differ from their values: kCAGravityResizeAspect, for example, is
  // the string "resizeAspect". Storing the name unchanged would leave the layer with a gravity
  // that it doesn't know. A filter's name has to become a filter object.
  transformToObject(dictionaryOf({{"contentsGravity", "kCAGravityResizeAspect"},
                                  {"magnificationFilter", "kCAFilterNearest"},
                                  {"renderMode", "kCAEmitterLayerBackToFront"},
                                  {"filters", arrayOf("CIGaussianBlur")}}),
                    layer);
  EXPECT_TRUE(equal(layer->contentsGravity(), kCAGravityResizeAspect));
  EXPECT_TRUE(equal(layer->magnificationFilter(), kCAFilterNearest));
  EXPECT_TRUE(equal(layer->renderMode(), kCAEmitterLayerBackToFront));
  EXPECT_TRUE(is<CIFilter>(layer->filters()->firstObject()));
}

TEST(PlatformProperties, OfViewsCanAllBeRead) {
  auto view = make<UIView>();
  // The style and the background colour are null on a new view, and the loop below takes null for
  // a property that can't be read. Both are therefore set first.
  appliedStyle.set(*view, make<NSMutableDictionary>());
  view->setBackgroundColor(UIColor::redColor());
  auto described = additionalClassPropertyDescriptors(UIView::theClass());
  // The number must be adapted when a property is added to or removed from the additional
  // descriptors of UIView.
  EXPECT_EQ(described->count(), 15u);
  for (auto& descriptor : *described) {
    auto key = as<QWClassPropertyDescriptor>(descriptor)->name();
    EXPECT_TRUE(view->valueForKey(key->utf8())) << key->utf8();
  }
  auto frame = propertyDescriptorForClassKey(UIView::theClass(), "frame");
  // The encoding describes a point and a size of two doubles each, which makes 4 * 8 = 32 bytes.
  EXPECT_STREQ(frame->encoding(), "{CGRect={CGPoint=dd}{CGSize=dd}}");
  EXPECT_EQ(frame->typeSize(), 32);
}

// Lets one test body serve views and layers, which differ in the name of the child list and in the
// method that adds a child. Another type needs its own specialization and an entry in Parents.
template <class T>
struct Tree;
template <>
struct Tree<UIView> {
  static constexpr const char* list = "subviews";
  static void add(UIView& parent, const Ref<UIView>& child) { parent.addSubview(child); }
};
template <>
struct Tree<CALayer> {
  static constexpr const char* list = "sublayers";
  static void add(CALayer& parent, const Ref<CALayer>& child) { parent.addSublayer(child); }
};
template <class T>
class Children : public testing::Test {};
using Parents = testing::Types<UIView, CALayer>;
TYPED_TEST_SUITE(Children, Parents);

TYPED_TEST(Children, AreEditedLikeAList) {
  using T = TypeParam;
  auto parent = make<T>(), x = make<T>(), y = make<T>(), a = make<T>(), b = make<T>();
  Tree<T>::add(*parent, x);
  Tree<T>::add(*parent, y);
  auto list = make<QWProperty>(parent, Tree<T>::list);

  // The indexes are positions in the finished list: from x, y, a goes to 0 and b to 2, which gives
  // a, x, b, y.
  list->insertObjectsAtIndexes(arrayOf(a, b), make<NSIndexSet>(std::vector<uint64_t>{0, 2}));
  EXPECT_TRUE(equal(list->value(), arrayOf(a, x, b, y)));
  Log log;
  // A string can't become a child, so the list must stay as it was and the refusal must be logged.
  list->insertObjectsAtIndexes(arrayOf("no child"), make<NSIndexSet>(1));
  EXPECT_TRUE(log.has("Non supported format"));
  EXPECT_TRUE(equal(list->value(), arrayOf(a, x, b, y)));
  // The range starts at 0 and has length 2, so a and x go.
  list->removeObjectsAtIndexes(make<NSIndexSet>(NSRange{0, 2}));
  EXPECT_TRUE(equal(list->value(), arrayOf(b, y)));
  list->removeAllObjects();
  EXPECT_TRUE(equal(list->value(), arrayOf()));
}

TYPED_TEST(Children, AreReplacedByObjectsAndDescriptions) {
  using T = TypeParam;
  auto parent = make<T>(), existing = make<T>(), added = make<T>();
  Tree<T>::add(*parent, existing);
  Log log;
  // Setting the list replaces the existing child. The dictionary becomes a new object of the class
  // under "@class", the number is left out with a message, and the finished object is taken as it
  // is, so two of three elements remain.
  parent->setValueForKey(
      arrayOf(dictionaryOf({{"@class", box(T::theClass().name())}, {"hidden", box(true)}}), 7, added), Tree<T>::list);
  auto list = as<NSArray>(parent->valueForKey(Tree<T>::list));
  ASSERT_EQ(list->count(), 2u);
  EXPECT_TRUE(as<T>(list[0])->hidden());
  EXPECT_EQ(list[1], added);
  EXPECT_TRUE(log.has("Non supported format"));
  // The mutable array stands for the live list and not for a copy. If the children were removed
  // before the new ones were read, the source would be empty and the count would drop to 0.
  parent->setValueForKey(parent->mutableArrayValueForKey(Tree<T>::list), Tree<T>::list);  // sets the list to itself
  EXPECT_EQ(as<NSArray>(parent->valueForKey(Tree<T>::list))->count(), 2u);
  parent->setValueForKey(arrayOf(), Tree<T>::list);
  EXPECT_EQ(as<NSArray>(parent->valueForKey(Tree<T>::list))->count(), 0u);
}

TEST(PlatformProperties, CompleteLayersFromADictionary) {
  Folder folder;
  // The scale of 1 makes points equal to pixels, so the image that is read back has a width of
  // exactly 3.
  UIGraphicsBeginImageContextWithOptions({3, 2}, true, 1);
  UIImagePNGRepresentation(UIGraphicsGetImageFromCurrentImageContext())->writeToFileAtomically(folder.at("tile.png"));
  UIGraphicsEndImageContext();
  auto tile = NSURL::fileURLWithPath(folder.at("tile.png"));

  auto layerWithMask = [&](const Dictionary& mask) {
    // The contents are given as a file URL, and the layer must receive the decoded image instead
    // of the URL.
    auto description = dictionaryOf({{"bounds", "0 0 30 20"}, {"contents", tile}, {"mask", mask}});
    return as<CALayer>(transformToClass(description, &CALayer::theClass()));
  };
  // An empty description still creates a mask. Without a frame of its own it fills the bounds of
  // the layer, 30 by 20, whereas a given frame is kept.
  auto layer = layerWithMask(dictionaryOf({}));
  auto bitmap = as<CGImage>(layer->contents());
  ASSERT_TRUE(bitmap);
  EXPECT_EQ(CGImageGetWidth(bitmap), 3u);
  EXPECT_EQ(layer->mask()->frame(), (CGRect{{0, 0}, {30, 20}}));
  layer = layerWithMask(dictionaryOf({{"frame", "1 2 3 4"}}));
  EXPECT_EQ(layer->mask()->frame(), (CGRect{{1, 2}, {3, 4}}));

  // An emitter cell isn't a layer, so its contents need the same conversion separately.
  auto cell = as<CAEmitterCell>(transformToClass(dictionaryOf({{"contents", tile}}), &CAEmitterCell::theClass()));
  EXPECT_TRUE(is<CGImage>(cell->contents()));
}

TEST(PlatformProperties, EditTheAnnotationsOfAMap) {
  auto map = make<MKMapView>();
  auto annotations = make<QWProperty>(map, "annotations");
  // Plain views stand in for annotations here, as the test needs nothing but distinct objects.
  Object one = make<UIView>(), other = make<UIView>();
  // The map is empty, so both indexes lie beyond the end. They must be accepted without an error,
  // and both objects must be added.
  annotations->insertObjectsAtIndexes(arrayOf(one, other), make<NSIndexSet>(std::vector<uint64_t>{5, 9}));
  EXPECT_EQ(map->annotations()->count(), 2u);
  // Takes whatever is at index 1 instead of expecting other there, so the test doesn't depend on
  // the order in which the map keeps its annotations.
  auto remaining = map->annotations()[1];
  annotations->removeObjectsAtIndexes(make<NSIndexSet>(0));
  EXPECT_TRUE(equal(map->annotations(), arrayOf(remaining)));
  annotations->removeAllObjects();
  EXPECT_EQ(map->annotations()->count(), 0u);
}

}  // namespace
