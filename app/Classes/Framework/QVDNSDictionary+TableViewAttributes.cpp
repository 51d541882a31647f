#include "app/Classes/Framework/QVDNSDictionary+TableViewAttributes.h"

template <class T>
static T read(const Dictionary& params, const char* key, T absent = {}) {
  auto value = params ? params->objectForKey(key) : Object();
  return value ? unboxed<T>(value) : absent;
}
CGSize bounds(const Dictionary& params) { return read<CGSize>(params, QVDTableViewAttributeBounds); }
int64_t interfaceOrientation(const Dictionary& params) {
  return read<int64_t>(params, QVDTableViewAttributeInterfaceOrientation, 1);
}
bool pagingEnabled(const Dictionary& params) { return read<bool>(params, QVDTableViewAttributePagingEnabled); }
int64_t tableOrientation(const Dictionary& params) { return read<int64_t>(params, QVDTableViewAttributeOrientation); }
double animationDuration(const Dictionary& params) {
  return read<double>(params, QVDTableViewAttributeAnimationDuration);
}
bool editable(const Dictionary& params) { return read<bool>(params, QVDTableViewAttributeEditable); }
Object style(const Dictionary& params) { return read<Object>(params, QVDTableViewAttributeStyle); }
