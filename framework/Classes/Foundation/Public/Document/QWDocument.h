// The base class of documents: model objects of which the application has one shared instance for each class.
#pragma once
#include "framework/Classes/Foundation/Public/Document/QWObject.h"

class QWDocument : public QWObject {
  OBJECT(QWDocument, QWObject)
};
