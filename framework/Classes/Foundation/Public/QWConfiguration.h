// Settings of the framework. They come from the bundle's Info list. A file can override them for a type of build:
//
//   { "@debug" : { "inlineDebuggerEnabled" : true }, "@release" : {} }
#pragma once
#include "framework/Classes/Foundation/Public/CascadingTree/QWCascadingTree.h"

enum QWConfigurationType : int64_t { QWConfigurationTypeDebug, QWConfigurationTypeRelease };

class QWConfiguration : public QWCascadingTree {
  OBJECT(QWConfiguration, QWCascadingTree)
  // The new configuration becomes the shared instance. If the file doesn't exist, only the Info list is used.
  static Ref<QWConfiguration> initWithContentOfFileNamesType(const String& name, int64_t type);
  void init() override;

  PROPERTY(int64_t, type, setType)  // selects the file's section; there is none for other values
  PROPERTY(bool, inlineDebuggerEnabled, setInlineDebuggerEnabled)
  PROPERTY(bool, checkViewControllerCopyInBlocks,
           setCheckViewControllerCopyInBlocks)  // always false from system version 5 on
  PROPERTY(bool, assertForBindingsOutOfContext, setAssertForBindingsOutOfContext)
  PROPERTY(bool, usingARC, setUsingARC)

  void updateConfig();
  void reloadAfterFileUpdate() override;

  static bool isSimulator();
};
