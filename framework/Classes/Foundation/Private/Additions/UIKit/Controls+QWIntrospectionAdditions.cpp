#include "framework/Classes/Foundation/Private/Additions/PropertyAdditions.h"
#include "platform/UIKit/Bars/UINavigationBar.h"
#include "platform/UIKit/Bars/UIToolbar.h"
#include "platform/UIKit/Controls/UISegmentedControl.h"
#include "platform/UIKit/Lists/UITableView.h"
#include "platform/UIKit/Lists/UITableViewCell.h"
#include "platform/UIKit/Text/UITextField.h"
#include "platform/UIKit/Text/UITextView.h"
#include "platform/UIKit/Views/UIActivityIndicatorView.h"

using Describe = decltype(PropertyAddition::describe);

// ---- labels shared by several classes

static constexpr Describe textAlignments =
    LABELS(UITextAlignment, UITextAlignmentLeft, UITextAlignmentCenter, UITextAlignmentRight);
static constexpr Describe viewModes =
    LABELS(UITextFieldViewMode, UITextFieldViewModeNever, UITextFieldViewModeWhileEditing,
           UITextFieldViewModeUnlessEditing, UITextFieldViewModeAlways);
static constexpr Describe accessories =
    LABELS(UITableViewCellAccessoryType, UITableViewCellAccessoryNone, UITableViewCellAccessoryDisclosureIndicator,
           UITableViewCellAccessoryDetailDisclosureButton, UITableViewCellAccessoryCheckmark);
static constexpr Describe barStyles =
    LABELS(UIBarStyle, UIBarStyleDefault, UIBarStyleBlack, UIBarStyleBlackOpaque, UIBarStyleBlackTranslucent);

// The platform's keyboards don't have these keys, but style sheets may still name them.
static constexpr int UIReturnKeyGoogle = 2, UIReturnKeyYahoo = 8;

template <class T>
static bool describeTextInput() {
  return describe<T>({
      {"text", allowsMultipleLines},
      {"textAlignment", textAlignments},
      {"autocapitalizationType",
       LABELS(UITextAutocapitalizationType, UITextAutocapitalizationTypeNone, UITextAutocapitalizationTypeWords,
              UITextAutocapitalizationTypeSentences, UITextAutocapitalizationTypeAllCharacters)},
      {"autocorrectionType", LABELS(UITextAutocorrectionType, UITextAutocorrectionTypeDefault,
                                    UITextAutocorrectionTypeNo, UITextAutocorrectionTypeYes)},
      {"keyboardType",
       LABELS(UIKeyboardType, UIKeyboardTypeDefault, UIKeyboardTypeASCIICapable, UIKeyboardTypeNumbersAndPunctuation,
              UIKeyboardTypeURL, UIKeyboardTypeNumberPad, UIKeyboardTypePhonePad, UIKeyboardTypeNamePhonePad,
              UIKeyboardTypeEmailAddress, UIKeyboardTypeDecimalPad, UIKeyboardTypeAlphabet)},
      {"keyboardAppearance", LABELS(UIKeyboardAppearance, UIKeyboardAppearanceDefault, UIKeyboardAppearanceAlert)},
      {"returnKeyType", LABELS(UIReturnKeyType, UIReturnKeyDefault, UIReturnKeyGo, UIReturnKeyGoogle, UIReturnKeyJoin,
                               UIReturnKeyNext, UIReturnKeyRoute, UIReturnKeySearch, UIReturnKeySend, UIReturnKeyYahoo,
                               UIReturnKeyDone, UIReturnKeyEmergencyCall)},
  });
}

// ---- properties by class

[[maybe_unused]] static const bool described =
    describeTextInput<UITextField>() && describeTextInput<UITextView>() &&
    describe<UITextField>({
        {"borderStyle", LABELS(UITextBorderStyle, UITextBorderStyleNone, UITextBorderStyleLine, UITextBorderStyleBezel,
                               UITextBorderStyleRoundedRect)},
        {"clearButtonMode", viewModes},
        {"leftViewMode", viewModes},
        {"rightViewMode", viewModes},
    }) &&
    describe<UITextView>({
        {"dataDetectorTypes",
         LABELS(UIDataDetectorTypes, UIDataDetectorTypePhoneNumber, UIDataDetectorTypeLink, UIDataDetectorTypeAddress,
                UIDataDetectorTypeCalendarEvent, UIDataDetectorTypeNone, UIDataDetectorTypeAll)},
    }) &&
    describe<UILabel>({
        {"text", allowsMultipleLines},
        {"textAlignment", textAlignments},
        {"lineBreakMode",
         LABELS(UILineBreakMode, UILineBreakModeWordWrap, UILineBreakModeCharacterWrap, UILineBreakModeClip,
                UILineBreakModeHeadTruncation, UILineBreakModeTailTruncation, UILineBreakModeMiddleTruncation,
                NSLineBreakByWordWrapping, NSLineBreakByCharWrapping, NSLineBreakByClipping,
                NSLineBreakByTruncatingHead, NSLineBreakByTruncatingTail, NSLineBreakByTruncatingMiddle)},
        {"baselineAdjustment", LABELS(UIBaselineAdjustment, UIBaselineAdjustmentAlignBaselines,
                                      UIBaselineAdjustmentAlignCenters, UIBaselineAdjustmentNone)},
    }) &&
    describe<UITableView>({
        {"style", LABELS(UITableViewStyle, UITableViewStylePlain, UITableViewStyleGrouped)},
        {"separatorStyle",
         LABELS(UITableViewCellSeparatorStyle, UITableViewCellSeparatorStyleNone,
                UITableViewCellSeparatorStyleSingleLine, UITableViewCellSeparatorStyleSingleLineEtched)},
    }) &&
    describe<UITableViewCell>({
        {"accessoryType", accessories},
        {"editingAccessoryType", accessories},
        {"selectionStyle", LABELS(UITableViewCellSelectionStyle, UITableViewCellSelectionStyleNone,
                                  UITableViewCellSelectionStyleBlue, UITableViewCellSelectionStyleGray)},
        {"editingStyle", LABELS(UITableViewCellEditingStyle, UITableViewCellEditingStyleNone,
                                UITableViewCellEditingStyleDelete, UITableViewCellEditingStyleInsert)},
    }) &&
    describe<UIControl>({
        {"contentVerticalAlignment",
         LABELS(UIControlContentVerticalAlignment, UIControlContentVerticalAlignmentCenter,
                UIControlContentVerticalAlignmentTop, UIControlContentVerticalAlignmentBottom,
                UIControlContentVerticalAlignmentFill)},
        {"contentHorizontalAlignment",
         LABELS(UIControlContentHorizontalAlignment, UIControlContentHorizontalAlignmentCenter,
                UIControlContentHorizontalAlignmentLeft, UIControlContentHorizontalAlignmentRight,
                UIControlContentHorizontalAlignmentFill)},
    }) &&
    describe<UISegmentedControl>({
        {"segmentedControlStyle",
         LABELS(UISegmentedControlStyle, UISegmentedControlStylePlain, UISegmentedControlStyleBordered,
                UISegmentedControlStyleBar, UISegmentedControlStyleBezeled)},
    }) &&
    describe<UIActivityIndicatorView>({
        {"activityIndicatorViewStyle", LABELS(UIActivityIndicatorViewStyle, UIActivityIndicatorViewStyleWhiteLarge,
                                              UIActivityIndicatorViewStyleWhite, UIActivityIndicatorViewStyleGray)},
    }) &&
    describe<UINavigationBar>({{"barStyle", barStyles}}) && describe<UIToolbar>({{"barStyle", barStyles}}) &&
    describe<UIBarButtonItem>({
        {"style", LABELS(UIBarButtonItemStyle, UIBarButtonItemStylePlain, UIBarButtonItemStyleBordered,
                         UIBarButtonItemStyleDone)},
        {"systemItem", LABELS(UIBarButtonSystemItem, UIBarButtonSystemItemDone, UIBarButtonSystemItemCancel,
                              UIBarButtonSystemItemEdit, UIBarButtonSystemItemSave, UIBarButtonSystemItemAdd,
                              UIBarButtonSystemItemFlexibleSpace, UIBarButtonSystemItemFixedSpace,
                              UIBarButtonSystemItemCompose, UIBarButtonSystemItemReply, UIBarButtonSystemItemAction,
                              UIBarButtonSystemItemOrganize, UIBarButtonSystemItemBookmarks,
                              UIBarButtonSystemItemSearch, UIBarButtonSystemItemRefresh, UIBarButtonSystemItemStop,
                              UIBarButtonSystemItemCamera, UIBarButtonSystemItemTrash, UIBarButtonSystemItemPlay,
                              UIBarButtonSystemItemPause, UIBarButtonSystemItemRewind, UIBarButtonSystemItemFastForward,
                              UIBarButtonSystemItemUndo, UIBarButtonSystemItemRedo, UIBarButtonSystemItemPageCurl)},
    });
