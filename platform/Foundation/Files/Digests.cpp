#include "platform/Foundation/Files/Digests.h"

#include <QCryptographicHash>

static std::string digest(std::string_view bytes, QCryptographicHash::Algorithm kind) {
  return QCryptographicHash::hash(QByteArrayView(bytes.data(), qsizetype(bytes.size())), kind).toStdString();
}
std::string sha1(std::string_view bytes) { return digest(bytes, QCryptographicHash::Sha1); }
std::string md5(std::string_view bytes) { return digest(bytes, QCryptographicHash::Md5); }
