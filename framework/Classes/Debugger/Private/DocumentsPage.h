// The inspector's page for data that all screens share: settings, documents and the object store.
#pragma once
#include "framework/Classes/UI/Public/Table/Form/QWFormTableViewController.h"

Ref<QWFormTableViewController> documentsPage();
