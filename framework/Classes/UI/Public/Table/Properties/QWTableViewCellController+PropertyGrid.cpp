#include "framework/Classes/Foundation/Public/Localization/QWLocalizedString.h"
#include "framework/Classes/Foundation/Public/Runtime/QWPropertyExtendedAttributes.h"
#include "framework/Classes/UI/Public/Table/Properties/QWMultilineNSStringPropertyCellController.h"
#include "framework/Classes/UI/Public/Table/Properties/QWNSDatePropertyCellController.h"
#include "framework/Classes/UI/Public/Table/Properties/QWNSNumberPropertyCellController.h"
#include "framework/Classes/UI/Public/Table/Properties/QWNSObjectPropertyCellController.h"
#include "framework/Classes/UI/Public/Table/Properties/QWOptionPropertyCellController.h"
#include "framework/Classes/UI/Public/Table/Properties/QWTableViewCellController+PropertyGrid.h"
#include "framework/Classes/UI/Public/Table/Properties/StructurePropertyRows.h"
#include "framework/Classes/UI/Public/Table/TableViewCellController/Additions/QWTableViewCellController+Menus.h"
#include "platform/Foundation/Web/NSURL.h"
#include "platform/Graphics/UIColor.h"
#include "platform/Graphics/UIFont.h"

using Row = Ref<QWTableViewCellController>;

static Row rowNamed(const String& name) {
  auto found = Class::named(name);
  return found ? as<QWTableViewCellController>(found->create()) : nullptr;
}

static Row rowForFont(const Ref<QWProperty>& property) {
  auto font = as<UIFont>(property->value());
  auto description = font ? format("%@ [%g]", font->fontName(), font->pointSize()) : "nil";
  return cellControllerWithTitleSubtitleAction(property->name(), description, nullptr);
}
static Row rowForObject(const Ref<QWProperty>& property, bool isMultiLine) {
  auto type = property->descriptor()->type();
  auto holds = [&](const Class& kind) { return type && type->isKindOf(kind); };
  if (holds(NSString::theClass()))
    return isMultiLine ? Row(make<QWMultilineNSStringPropertyCellController>())
                       : Row(make<QWNSStringPropertyCellController>());
  if (holds(NSURL::theClass())) {
    auto row = make<QWMultilineNSStringPropertyCellController>();
    row->setText(QWLocalizedStringWithString(property->name()));
    return row;
  }
  if (holds(NSNumber::theClass())) return make<QWNSNumberPropertyCellController>();
  if (holds(UIColor::theClass())) return make<QWUIColorPropertyCellController>();
  if (holds(NSDate::theClass())) return make<QWNSDatePropertyCellController>();
  if (holds(UIImage::theClass())) return make<QWUIImagePropertyCellController>();
  if (holds(UIFont::theClass())) return rowForFont(property);
  return make<QWNSObjectPropertyCellController>();
}
static Row rowFor(const Ref<QWProperty>& property) {
  auto attributes = property->extendedAttributes();
  if (!attributes || !attributes->editable()) return {};
  if (auto create = attributes->cellControllerCreationBlock()) return create(property);
  if (attributes->valuesAndLabels() || attributes->enumDescriptor()) return make<QWOptionPropertyCellController>();
  bool isMultiLine = attributes->multiLineEnabled();
  auto type = property->descriptor()->propertyType();
  if (type <= QWClassPropertyDescriptorTypeCharString) return make<QWNSNumberPropertyCellController>();
  if (type == QWClassPropertyDescriptorTypeObject) return rowForObject(property, isMultiLine);
  if (type == QWClassPropertyDescriptorTypeStruct)
    return rowNamed(format("QW%@PropertyCellController", property->descriptor()->className()));
  return {};
}

Ref<QWTableViewCellController> cellControllerWithProperty(const Ref<QWProperty>& property, bool readOnly) {
  auto row = rowFor(property);
  if (!row) return {};
  row->setCellStyle(QWTableViewCellStyleIPhoneForm);
  if (auto options = as<QWOptionPropertyCellController>(row))
    options->setOptionCellStyle(QWTableViewCellStyleIPhoneForm);
  if (auto editor = as<QWPropertyTableViewCellController>(row)) editor->setReadOnly(readOnly);
  row->setValue(property);
  return row;
}
