#include "platform/Foundation/Files/NSOutputStream.h"

IMPLEMENT(NSOutputStream)

Ref<NSOutputStream> NSOutputStream::outputStreamToFileAtPathAppend(const String& path, bool append) {
  auto stream = make<NSOutputStream>();
  stream->path_ = path;
  stream->append_ = append;
  return stream;
}

bool NSOutputStream::open() {
  file_ = OpenFile(path_->utf8().c_str(), O_WRONLY | O_CREAT | (append_ ? O_APPEND : O_TRUNC));
  return file_ || NSError::reportFileError(&error_, errno, path_);
}
bool NSOutputStream::writeData(const Data& data) {
  if (error_) return false;
  return file_.write(data->string()) || NSError::reportFileError(&error_, errno, path_);
}
