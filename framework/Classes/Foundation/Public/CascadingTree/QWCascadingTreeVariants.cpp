/*
 * Brings the keys of a loaded tree into their final form and then runs the transformers. For each
 * node, resolveKeysRecursively replaces aliases, device variants, version variants and groups, in
 * this order, before it goes on to the children. Which nodes need this is decided by inspectNode,
 * which also collects the key hashes used by later quick tests, so it must run again after a
 * node's entries change. Facts about keys are cached by string and shared by all nodes.
 */
#include "framework/Classes/Foundation/Public/CascadingTree/QWCascadingTreeVariants.h"

#include <algorithm>

#include "framework/Classes/Foundation/Public/CascadingTree/NSMutableDictionary+QWCascadingTree.h"
#include "framework/Classes/Foundation/Public/CascadingTree/QWCascadingTreeTransformer.h"
#include "framework/Classes/Foundation/Public/Helpers/Objects/QWVersion.h"
#include "framework/Classes/Foundation/Public/Helpers/Text/TextParts.h"
#include "platform/UIKit/Device/UIDevice.h"

using Variants = QWCascadingTreeKeyResolver;
using Node = QWCascadingTreeDictionary;

// ---- kinds of keys

static bool isVersionSelector(const Object& key) { return trimmed(textOf(key)).starts_with(QWCascadingTreeOSVersion); }
// Not only lists with commas count. A single selector such as "UIButton[ tag = 3 ]" does too,
// because splitting also normalizes its key.
static bool isGroup(const Object& key) {
  auto text = textOf(key);
  return std::any_of(text.begin(), text.end(), [](char c) { return c == ' ' || c == '\t' || c == ',' || c == '['; });
}

// Tells the results of splitSelectorGroup from keys that still need it. Without this test, a
// normalized key with a bracket would count as unresolved at every inspection.
static bool isInNormalForm(Key selector) {
  return selector.find(',') == Key::npos && QWCascadingTreeItemFormat::mayNeedNormalizing(selector) &&
         QWCascadingTreeItemFormat::normalizeFormat(selector)->isEqualToString(selector);
}

// ---- resolving keys

void Variants::resolveKeysRecursively(Node& node) {
  // This state covers the whole subtree, so the children can be skipped as well.
  if (node.keyState == Node::AllResolved) return;
  if (node.keyState == Node::Unknown) inspectNode(node);
  if (node.keyState == Node::Unresolved) {
    // Aliases come first because one may stand for a device, version or group key. The open
    // entries are collected anew for each step, since the step before may have added or removed
    // some.
    for (auto step : {&Variants::replaceAliases, &Variants::makeAllPlatformSpecific,
                      &Variants::makeAllOSVersionSpecific, &Variants::splitSelectorGroups})
      if (auto entries = entriesWithUnresolvedKeys(node); !entries.empty()) (this->*step)(node, entries);
    inspectNode(node);
  }
  node.forEachChild([&](Node& child, const Object&) { resolveKeysRecursively(child); });
}

// Derives the node's state from its entries and from the states of its children, so a child that
// is inspected later does not raise the state of its parent. Resolved means that the node's own
// keys are settled but those of a child are not.
void Variants::inspectNode(Node& node) {
  node.inheritance = {};
  node.hasReferences = false;
  bool areKeysSettled = true, isSettled = true, inherits = false;
  for (auto& entry : node.storedEntries()) {
    auto& facts = keyFactsOf(entry);
    areKeysSettled &= facts.isResolved;
    inherits |= facts.inherits;
    if (isStringOrNumber(entry.value)) {
      // A string value that is an alias must be replaced too, so it keeps the node unresolved even
      // if its key is settled.
      areKeysSettled &= !is<NSString>(entry.value) || !aliasOf(entry.value);
      continue;
    }
    forEachNodeIn(entry.value, entry.key, [&](Node& child, const Object& key) {
      child.loadingParent = &node;
      isSettled &= child.keyState == Node::AllResolved;
      inherits |= child.inheritance.isPending;
      if (key && !std::exchange(facts.hasObjects, true)) objectKeyHashes_.insert(entry.hash);
    });
  }
  // The node's own mark was reset above, so the loop begins with the node. It stops at the first
  // ancestor that is already marked.
  if (inherits)
    for (auto n = &node; n && !n->inheritance.isPending; n = n->loadingParent) n->inheritance.isPending = true;
  node.keyState = !areKeysSettled ? Node::Unresolved : isSettled ? Node::AllResolved : Node::Resolved;
}
// The first sight of a key also records its hash and whether it is an import; repeating this after
// the cache has dropped the key does no harm. The result refers to a cache slot that another key
// may take over, so it must be used before the next call.
Variants::KeyFacts& Variants::keyFactsOf(const HashedList::Entry& entry) {
  return keyFacts_.getOrCompute(entry.key, [&](const Object& key) {
    keyHashes_.insert(entry.hash);
    auto text = textOf(key);
    hasImports_ |= text == QWCascadingTreeImport;
    bool isSettled = !aliasOf(key) && deviceMatchOf(key) == NoDeviceKey && !isVersionSelector(key) &&
                     (!isGroup(key) || isInNormalForm(text));
    return KeyFacts{isSettled, text == QWCascadingTreeInherits};
  });
}
bool Variants::hasResolvedKey(const HashedList::Entry& entry) {
  return keyFactsOf(entry).isResolved && (!is<NSString>(entry.value) || !aliasOf(entry.value));
}
Variants::Entries Variants::entriesWithUnresolvedKeys(const Node& node) {
  Entries entries;
  for (auto& entry : node.storedEntries())
    if (!hasResolvedKey(entry)) entries.push_back(entry);
  return entries;
}

// ---- aliases

const Object& Variants::aliasOf(const Object& text) {
  // The function returns a reference, so the null result needs an object that outlives the call.
  static const auto& none = *new Object;
  // This rough test may let a wrong name through but never holds back a real alias, so it can
  // spare the exact lookup.
  if (!aliasNames_.mayContain(textOf(text))) return none;
  return knownAliases_.getOrCompute(text, [&](const Object& text) { return aliases_->objectForKey(text); });
}
// Works on a separate list of entries, so the node's own may change during the loop. With aliases
// from "a" to "b" and from "x" to "y", the entry "a": "x" ends up as "b": "y", because the new
// value is stored under the new name.
void Variants::replaceAliases(Node& node, const Entries& open) {
  auto& entries = node.storedEntries();
  for (auto& [key, previous, hash] : open) {
    auto value = entries.find(key, hash)->value;  // an alias may have replaced the value
    auto name = key;
    if (auto other = aliasOf(key)) {
      entries.remove(entries.find(key, hash));
      entries.set(name = other, value);
    }
    if (auto other = is<NSString>(value) ? aliasOf(value) : Object()) entries.set(name, other);
  }
}

// ---- devices and system versions

// Copies the entries of a variant that applies to this device or system. They replace the node's own.
template <class Settle>
void Variants::mergeVariantIntoNode(const Object& value, Node& node, Settle settle) {
  auto variant = Node::nodeFrom(value);
  if (!variant) return;
  // The variant's own nested variants must be merged into it first, so that their entries reach
  // the node as well.
  settle(*variant);
  for (auto& entry : variant->storedEntries()) node.storedEntries().set(entry.key, entry.value, entry.hash);
}

// Returns whether the selector stays the same when the values in its conditions are replaced by the device's current
// ones.
static bool matchesDevice(std::string_view selector) {
  auto format = make<QWCascadingTreeItemFormat>(std::string(selector));
  return format->format()->utf8() == format->formatForObjectPropertyNameClassName(
                                         UIDevice::currentDevice(), QWCascadingTreeDevice, QWCascadingTreeDevice);
}
// One matching member is enough for a group: if the first member names another device and the
// second this one, the result is ThisDevice. A later member cannot undo a match.
Variants::DeviceMatch Variants::deviceMatchOf(const Object& key) {
  if (textOf(key).find(QWCascadingTreeDevice) == Key::npos) return NoDeviceKey;
  return deviceMatches_.getOrCompute(key, [](const Object& key) {
    DeviceMatch variant = NoDeviceKey;
    forEachPart(textOf(key), ',', [&](std::string_view member) {
      member = trimmed(member);
      if (variant != ThisDevice && member.starts_with(QWCascadingTreeDevice))
        variant = matchesDevice(member) ? ThisDevice : OtherDevice;
    });
    return variant;
  });
}
void Variants::makeAllPlatformSpecific(Node& node, const Entries& open) {
  for (auto& [key, value, hash] : open) {
    auto variant = deviceMatchOf(key);
    if (variant == NoDeviceKey) continue;
    // The key goes away whether or not it matches. If several variants match, the later ones
    // replace equal keys of the earlier.
    node.storedEntries().remove(node.storedEntries().find(key, hash));
    if (variant == ThisDevice)
      mergeVariantIntoNode(value, node, [&](Node& variant) {
        // The node's alias step is already over, so the variant's aliases must be replaced before
        // its entries move in. Version keys among them are left to the node's next step.
        replaceAliases(variant, entriesWithUnresolvedKeys(variant));
        makeAllPlatformSpecific(variant, entriesWithUnresolvedKeys(variant));
      });
  }
}

// Both sides are floats, since a running 7.1 held as a float would not equal a written 7.1 held as
// a double. An unknown sign matches nothing.
static bool matchesOSVersion(Key sign, float version) {
  float running = QWOSVersion()->floatValue();
  return sign == "<"    ? running < version
         : sign == "<=" ? running <= version
         : sign == ">"  ? running > version
         : sign == ">=" ? running >= version
         : sign == "!=" ? running != version
                        : (sign == "=" || sign == "==") && running == version;
}
void Variants::makeAllOSVersionSpecific(Node& node, const Entries& open) {
  for (auto& [key, value, hash] : open) {
    if (!isVersionSelector(key)) continue;
    node.storedEntries().remove(node.storedEntries().find(key, hash));

    // The parts below are views into this string, so it must outlive them.
    std::string condition(trimmed(textOf(key)));  // such as "@ios >= 7.0"
    // The condition is split at spaces only, so tabs have to become spaces.
    std::replace(condition.begin(), condition.end(), '\t', ' ');
    std::vector<std::string_view> parts;
    forEachPart(condition, ' ', [&](std::string_view part) { parts.push_back(part); });
    // The sign needs spaces around it. "@ios>=7.0" is a single part, so it is logged and its
    // entry, already removed, is lost.
    if (parts.size() != 3)
      NSLog("Invalid syntax for os version selector : %@", key);
    else if (matchesOSVersion(parts[1], float(leadingDecimal(parts[2]))))
      mergeVariantIntoNode(
          value, node, [&](Node& variant) { makeAllOSVersionSpecific(variant, entriesWithUnresolvedKeys(variant)); });
  }
}

// ---- groups

// Each selector of a group such as "UILabel, UIButton[ tag = 3 ]" gets an entry of its own, with a normalized key. It
// replaces an entry that the node has for this selector alone.
void Variants::splitSelectorGroup(const HashedList::Entry& group, Node& node, HashedList& separated) {
  // The loop over the members cannot be stopped early, so this flag skips the rest once the budget
  // is used up.
  bool isFull = false;
  forEachPart(textOf(group.key), ',', [&](std::string_view member) {
    if (isFull || trimmed(member).empty()) return;
    auto selector = QWCascadingTreeItemFormat::normalizeFormat(member);
    // Each member pays for the full value before it is copied: three selectors with a value of 10
    // nodes take 30 from the budget.
    isFull = !nodeBudget_.reserveCopy(group.value);
    if (isFull) return NSLog("QWCascadingTree - '%@' is left out: the tree would grow beyond any use", selector);
    separated.set(selector, node.copyForChild(group.value));
  });
}
// Builds a new list in the order of the old one. A group's entry wins over a plain one wherever
// the two stand: it overwrites an earlier one, and a later one is not added. Keys whose value is
// not a node stay whole.
void Variants::splitSelectorGroups(Node& node, const Entries&) {
  HashedList separated;
  for (auto& entry : node.storedEntries())
    if (Node::nodeFrom(entry.value) && isGroup(entry.key) && !isInNormalForm(textOf(entry.key)))
      splitSelectorGroup(entry, node, separated);
    else if (!separated.find(entry.key, entry.hash))
      separated.set(entry.key, entry.value, entry.hash);
  node.storedEntries() = std::move(separated);
}

// ---- references

bool Variants::mayBeReference(const Object& text) {
  // Only the part before the first dot is compared, so "Sizes.small" is looked up as "Sizes". The
  // cached answer holds only while no new keys appear.
  return possibleReferences_.getOrCompute(text, [&](const Object& text) {
    auto path = textOf(text);
    auto first = path.substr(0, path.find('.'));
    return keyHashes_.count(hashOf(first)) || QWCascadingTreeItemFormat::mayNeedNormalizing(path);
  });
}

void Variants::markIfHasReferences(Node& node) {
  for (auto& entry : node.storedEntries())
    if (is<NSString>(entry.value) && mayBeReference(entry.value)) return node.markReferences();
}
void Variants::markAllWithReferences(Node& node) {
  markIfHasReferences(node);
  node.forEachChild([&](Node& child, const Object&) { markAllWithReferences(child); });
}

// ---- transformers

static bool isTransformable(Key key) {
  // Keys that control loading are kept from the transformers, while other keys with an "@" are
  // not.
  return !key.starts_with('@') ||
         (key != QWCascadingTreeInherits && key != QWCascadingTreeImport && key != QWCascadingTreeDevice);
}
static const QWCascadingTreeTransformer& transformerIn(const Object& object) {
  return static_cast<QWCascadingTreeTransformer&>(*object.root());
}
// The answer is cached by key alone, but it also depends on objectKeyHashes_, so the cache must be
// emptied when that set grows.
bool Variants::mayBeAcceptedByTransformer(const HashedList::Entry& entry) {
  return transformableKeys_.getOrCompute(entry.key, [&](const Object& key) {
    auto mayAccept = [&](const Object& transformer) {
      return transformerIn(transformer).mayAccept(textOf(key), objectKeyHashes_.count(entry.hash));
    };
    return isTransformable(textOf(key)) && std::any_of(transformers_.begin(), transformers_.end(), mayAccept);
  });
}
// Returns whether a transformer accepts any of the node's entries.
bool Variants::needsTransforming(Node& node, Key nodeKey) {
  for (auto& entry : node.storedEntries())
    if (mayBeAcceptedByTransformer(entry))
      for (auto& transformer : transformers_)
        if (transformerIn(transformer).accepts(nodeKey, node, textOf(entry.key), entry.value)) return true;
  return false;
}

bool Variants::transformEntries(Node& node, Key nodeKey) {
  // Without this test, the entries of every node would be copied, and every node would count as
  // changed.
  if (!needsTransforming(node, nodeKey)) return false;
  // Transformers may add and remove entries, so the loop runs over a copy. Entries they add to
  // this node are not transformed in turn.
  for (auto& [key, previous, hash] : node.copyOfEntries())
    if (auto value = node.storedValue(textOf(key));
        value && isTransformable(textOf(key)))  // a transformer may have removed it
      for (auto& transformer : transformers_) transformerIn(transformer).transform(nodeKey, node, textOf(key), value);
  return true;
}
void Variants::runTransformers(Node& root) {
  // Hashes are only ever added, so an equal size means that there are no new keys.
  auto known = keyHashes_.size();
  runTransformersRecursively(root, "", false);
  if (keyHashes_.size() == known) return;
  possibleReferences_ = {};  // there are new keys, so a string that named nothing before may name one of them
  markAllWithReferences(root);
}
// Goes from the top down, as a transformer may change what is below its node but not what is
// above. Once a node has changed, isChanged stays set for its whole subtree, so that nested nodes
// are inspected again too.
void Variants::runTransformersRecursively(Node& node, Key nodeKey, bool isChanged) {
  isChanged |= transformEntries(node, nodeKey);
  if (isChanged) {
    auto known = objectKeyHashes_.size();
    node.adoptAddedDictionaries();
    inspectNode(node);
    if (objectKeyHashes_.size() != known) transformableKeys_ = {};
  }
  // This must follow inspectNode, which resets the node's mark for references.
  markIfHasReferences(node);
  node.forEachChild([&](Node& child, const Object& key) { runTransformersRecursively(child, textOf(key), isChanged); });
}
