/*
 * Computes the settings in layers. updateConfig() reads flags from the Info list, lets the file's
 * section for the current type override them, and applies the limit for the system version last.
 * It runs again whenever the file is reloaded.
 */
#include "framework/Classes/Foundation/Public/QWConfiguration.h"

#include "framework/Classes/Foundation/Public/Conversion/NSValueTransformer+QWAddition.h"
#include "framework/Classes/Foundation/Public/Helpers/Objects/QWVersion.h"
#include "framework/Classes/Foundation/Public/NSObject+QWSingleton.h"
#include "platform/Foundation/DeviceProfile.h"
#include "platform/Foundation/Files/NSBundle.h"

IMPLEMENT(QWConfiguration)

Ref<QWConfiguration> QWConfiguration::initWithContentOfFileNamesType(const String& name, int64_t type) {
  auto configuration = make<QWConfiguration>(NSBundle::mainBundle()->pathForResourceOfType(name, "conf"));
  configuration->setType(type);
  // The type selects the section, so it has to be set before this call.
  configuration->updateConfig();
  setSharedInstance(theClass(), configuration);
  return configuration;
}
void QWConfiguration::init() {
  super::init();
  updateConfig();
}

// The Info list can hold a flag as text, such as "YES", or as a boolean value.
static bool isSetInInfo(Key key) {
  auto value = NSBundle::mainBundle()->objectForInfoDictionaryKey(key);
  if (auto text = as<NSString>(value)) return text->boolValue();
  return unboxed<bool>(value);
}

void QWConfiguration::updateConfig() {
  // These three flags start from the Info list on each call, so an override that was removed from
  // the file doesn't survive a reload.
  setAssertForBindingsOutOfContext(isSetInInfo("QWDebugAssertForBindingsOutOfContext"));
  setCheckViewControllerCopyInBlocks(isSetInInfo("QWDebugCheckForBlockCopy"));
  setInlineDebuggerEnabled(isSetInInfo("QWInlineDebuggerEnabled"));

  auto section = type() == QWConfigurationTypeDebug     ? dictionaryForKey("@debug")
                 : type() == QWConfigurationTypeRelease ? dictionaryForKey("@release")
                                                        : Object();
  if (is<NSDictionary>(section)) transformToObject(as<NSDictionary>(section), this);
  // Has to stay after the section is applied, because the section can set this flag too.
  if (QWOSVersion()->floatValue() >= 5) setCheckViewControllerCopyInBlocks(false);
}
void QWConfiguration::reloadAfterFileUpdate() {
  super::reloadAfterFileUpdate();
  updateConfig();
}

bool QWConfiguration::isSimulator() { return DeviceProfile::current().machine.starts_with("x86"); }
