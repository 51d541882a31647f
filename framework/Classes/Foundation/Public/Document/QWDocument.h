// The base of documents: records of which an application has one, shared instance each.
#pragma once
#include "framework/Classes/Foundation/Public/Document/QWObject.h"

class QWDocument : public QWObject {
  OBJECT(QWDocument, QWObject)
};
