// The switches of the framework. They come from the bundle's Info list; a file can set them for one type of build:
//
//   { "@debug" : { "inlineDebuggerEnabled" : true }, "@release" : {} }
#pragma once
#include "framework/Classes/Foundation/Public/CascadingTree/QWCascadingTree.h"

enum QWConfigurationType : int64_t { QWConfigurationTypeDebug, QWConfigurationTypeRelease };

class QWConfiguration : public QWCascadingTree {
  OBJECT(QWConfiguration, QWCascadingTree)
  // The new configuration becomes the shared one. Without such a file the Info list alone counts.
  static Ref<QWConfiguration> initWithContentOfFileNamesType(const String& name, int64_t type);
  void init() override;

  PROPERTY(int64_t, type, setType)  // which section of the file applies; others than the two have none
  PROPERTY(bool, inlineDebuggerEnabled, setInlineDebuggerEnabled)
  PROPERTY(bool, checkViewControllerCopyInBlocks, setCheckViewControllerCopyInBlocks)  // before version 5.0 only
  PROPERTY(bool, assertForBindingsOutOfContext, setAssertForBindingsOutOfContext)
  PROPERTY(bool, usingARC, setUsingARC)

  void updateConfig();
  void reloadAfterFileUpdate() override;

  static bool isSimulator();
};
