/*
 * Rewrites the entries of each node in place, from the top down, until the keys can be looked up
 * as they are. An inspection decides what is left to do: it caches facts about each key and gives
 * the node a state, so finished subtrees are skipped. Nodes with open keys go through four steps
 * in a fixed order and are inspected again. Transformers work on the tree separately. The key
 * hashes gathered by all inspections then tell which strings may be references, so every new key
 * has to pass through an inspection.
 */
#include "framework/Classes/Foundation/Public/CascadingTree/QWCascadingTreeKeyResolver.h"

#include <algorithm>

#include "framework/Classes/Foundation/Public/CascadingTree/NSMutableDictionary+QWCascadingTree.h"
#include "framework/Classes/Foundation/Public/CascadingTree/QWCascadingTreeTransformer.h"
#include "framework/Classes/Foundation/Public/Helpers/Objects/QWVersion.h"
#include "framework/Classes/Foundation/Public/Helpers/Text/TextParts.h"
#include "platform/UIKit/Device/UIDevice.h"

using Resolver = QWCascadingTreeKeyResolver;
using Node = QWCascadingTreeDictionary;

// ---- kinds of keys

static bool isVersionSelector(const Object& key) { return trimmed(textOf(key)).starts_with(QWCascadingTreeOSVersion); }
// Also true for a single selector with conditions or spaces, since it may need a normalized key.
static bool isGroup(const Object& key) {
  auto text = textOf(key);
  return std::any_of(text.begin(), text.end(), [](char c) { return c == ' ' || c == '\t' || c == ',' || c == '['; });
}

// UILabel[tag='3'] can stay as it is, but UILabel[tag=3] has to be rewritten. The test for valid
// conditions comes before normalizeFormat(), which would report an error for malformed ones.
static bool isInNormalForm(Key selector) {
  return selector.find(',') == Key::npos && QWCascadingTreeItemFormat::mayNeedNormalizing(selector) &&
         QWCascadingTreeItemFormat::normalizeFormat(selector)->isEqualToString(selector);
}

// ---- resolving keys

void Resolver::resolveKeysRecursively(Node& node) {
  if (node.keyState == Node::AllResolved) return;
  if (node.keyState == Node::Unknown) inspectNode(node);
  if (node.keyState == Node::Unresolved) {
    // The order matters: an alias may stand for a device key, and a device variant may bring
    // version selectors or groups into the node. The open entries are therefore collected anew
    // before each step.
    for (auto step : {&Resolver::replaceAliases, &Resolver::makeAllPlatformSpecific,
                      &Resolver::makeAllOSVersionSpecific, &Resolver::splitSelectorGroups})
      if (auto entries = entriesWithUnresolvedKeys(node); !entries.empty()) (this->*step)(node, entries);
    // Objects that came from a variant or were copied for a group get this node as their
    // loadingParent here, before the walk continues into them.
    inspectNode(node);
  }
  node.forEachChild([&](Node& child, const Object&) { resolveKeysRecursively(child); });
}

// Expects the nodes inside to have their state already, because it is combined from theirs. It
// also clears the reference mark, so marking has to come after it.
void Resolver::inspectNode(Node& node) {
  node.inheritance = {};
  node.hasReferences = false;
  bool areKeysResolved = true, isFullyResolved = true, inherits = false;
  for (auto& entry : node.storedEntries()) {
    auto& facts = factsAboutKey(entry);
    areKeysResolved &= facts.isResolved;
    inherits |= facts.inherits;
    if (isStringOrNumber(entry.value)) {
      // A string can be an alias itself, which leaves the node unresolved even if all its keys are
      // fine.
      areKeysResolved &= !is<NSString>(entry.value) || !replacementForAlias(entry.value);
      continue;
    }
    forEachNodeIn(entry.value, entry.key, [&](Node& child, const Object& key) {
      child.loadingParent = &node;
      isFullyResolved &= child.keyState == Node::AllResolved;
      inherits |= child.inheritance.isPending;
      if (key && !std::exchange(facts.hasObjects, true)) objectKeyHashes_.insert(entry.hash);
    });
  }
  // Stops at the first ancestor that is already marked. Without a loadingParent yet, the mark is
  // passed on when the parent is inspected.
  if (inherits)
    for (auto n = &node; n && !n->inheritance.isPending; n = n->loadingParent) n->inheritance.isPending = true;
  // Resolved means that only something further down is open: the node's own steps are skipped, but
  // its children are still visited.
  node.keyState = !areKeysResolved ? Node::Unresolved : isFullyResolved ? Node::AllResolved : Node::Resolved;
}
Resolver::KeyFacts& Resolver::factsAboutKey(const HashedList::Entry& entry) {
  // The function runs once for each different key, so the hashes and hasImports_ are recorded at a
  // key's first appearance.
  return keyFacts_.getOrCompute(entry.key, [&](const Object& key) {
    keyHashes_.insert(entry.hash);
    auto text = textOf(key);
    hasImports_ |= text == QWCascadingTreeImport;
    bool isFullyResolved = !replacementForAlias(key) && deviceMatchOf(key) == NoDeviceKey && !isVersionSelector(key) &&
                           (!isGroup(key) || isInNormalForm(text));
    return KeyFacts{isFullyResolved, text == QWCascadingTreeInherits};
  });
}
bool Resolver::hasResolvedKey(const HashedList::Entry& entry) {
  return factsAboutKey(entry).isResolved && (!is<NSString>(entry.value) || !replacementForAlias(entry.value));
}
Resolver::Entries Resolver::entriesWithUnresolvedKeys(const Node& node) {
  // These are copies, so the steps can add and remove entries of the node while they loop over
  // them.
  Entries entries;
  for (auto& entry : node.storedEntries())
    if (!hasResolvedKey(entry)) entries.push_back(entry);
  return entries;
}

// ---- aliases

const Object& Resolver::replacementForAlias(const Object& text) {
  static const auto& none = *new Object;
  // Cheap way out for text that is no alias, before the cache and the dictionary are asked.
  if (!aliasNames_.mayContain(textOf(text))) return none;
  return knownAliases_.getOrCompute(text, [&](const Object& text) { return aliases_->objectForKey(text); });
}
void Resolver::replaceAliases(Node& node, const Entries& unresolved) {
  auto& entries = node.storedEntries();
  for (auto& [key, previous, hash] : unresolved) {
    // Read again, because an alias of another key may have replaced the value.
    auto value = entries.find(key, hash)->value;
    // Follows the key if that is renamed. With the aliases a for b and c for d, the entry "a" :
    // "c" first becomes "b" : "c", then "b" : "d".
    auto name = key;
    if (auto other = replacementForAlias(key)) {
      entries.remove(entries.find(key, hash));
      entries.set(name = other, value);
    }
    if (auto other = is<NSString>(value) ? replacementForAlias(value) : Object()) entries.set(name, other);
  }
}

// ---- devices and system versions

// Copies the entries of a variant that applies to this device or system. They replace the node's entries with the same
// keys.
template <class Resolve>
void Resolver::mergeVariantIntoNode(const Object& value, Node& node, Resolve resolveVariant) {
  auto variant = Node::nodeFrom(value);
  if (!variant) return;
  // Has to happen before the copying: the caller loops over a list made earlier, so it wouldn't
  // see nested selectors that arrive in the node now.
  resolveVariant(*variant);
  for (auto& entry : variant->storedEntries()) node.storedEntries().set(entry.key, entry.value, entry.hash);
}

// A selector matches if its conditions contain the current values of the device's properties.
static bool matchesDevice(std::string_view selector) {
  auto format = make<QWCascadingTreeItemFormat>(std::string(selector));
  // A selector without conditions is equal to the bare device key and matches any device. A longer
  // identifier that merely starts with the key doesn't match.
  return format->format()->utf8() == format->formatForObjectPropertyNameClassName(
                                         UIDevice::currentDevice(), QWCascadingTreeDevice, QWCascadingTreeDevice);
}
Resolver::DeviceMatch Resolver::deviceMatchOf(const Object& key) {
  if (textOf(key).find(QWCascadingTreeDevice) == Key::npos) return NoDeviceKey;
  return deviceMatches_.getOrCompute(key, [](const Object& key) {
    DeviceMatch variant = NoDeviceKey;
    // The members are alternatives: one match is enough, and later members aren't tested then.
    // OtherDevice means that there are device members but none fits. Members of other kinds are
    // ignored.
    forEachPart(textOf(key), ',', [&](std::string_view member) {
      member = trimmed(member);
      if (variant != ThisDevice && member.starts_with(QWCascadingTreeDevice))
        variant = matchesDevice(member) ? ThisDevice : OtherDevice;
    });
    return variant;
  });
}
void Resolver::makeAllPlatformSpecific(Node& node, const Entries& unresolved) {
  for (auto& [key, value, hash] : unresolved) {
    auto variant = deviceMatchOf(key);
    if (variant == NoDeviceKey) continue;
    // Removed whether it matches or not, so no device key is left for later lookups.
    node.storedEntries().remove(node.storedEntries().find(key, hash));
    if (variant == ThisDevice)
      mergeVariantIntoNode(value, node, [&](Node& variant) {
        // The node's own alias step is already over, so the variant's aliases are replaced here.
        // This may reveal further device keys, which is why the entries are collected again for
        // the next call.
        replaceAliases(variant, entriesWithUnresolvedKeys(variant));
        makeAllPlatformSpecific(variant, entriesWithUnresolvedKeys(variant));
      });
  }
}

static bool matchesOSVersion(Key comparison, float version) {
  // Both sides are floats on purpose of the equality tests: 7.1 as a float isn't equal to 7.1 as a
  // double. An unknown comparison sign gives false.
  float running = QWOSVersion()->floatValue();
  return comparison == "<"    ? running < version
         : comparison == "<=" ? running <= version
         : comparison == ">"  ? running > version
         : comparison == ">=" ? running >= version
         : comparison == "!=" ? running != version
                              : (comparison == "=" || comparison == "==") && running == version;
}
void Resolver::makeAllOSVersionSpecific(Node& node, const Entries& unresolved) {
  for (auto& [key, value, hash] : unresolved) {
    if (!isVersionSelector(key)) continue;
    // An entry with invalid syntax is dropped as well, after the message below.
    node.storedEntries().remove(node.storedEntries().find(key, hash));

    // `parts` points into this string, so it must live as long as they do.
    std::string condition(trimmed(textOf(key)));  // such as "@ios >= 7.0"
    std::replace(condition.begin(), condition.end(), '\t', ' ');
    std::vector<std::string_view> parts;
    // The example gives three parts. Without the spaces, "@ios>=7.0" is a single part and is
    // reported as invalid.
    forEachPart(condition, ' ', [&](std::string_view part) { parts.push_back(part); });
    if (parts.size() != 3)
      NSLog("Invalid syntax for os version selector : %@", key);
    else if (matchesOSVersion(parts[1], float(leadingDecimal(parts[2]))))
      mergeVariantIntoNode(
          value, node, [&](Node& variant) { makeAllOSVersionSpecific(variant, entriesWithUnresolvedKeys(variant)); });
  }
}

// ---- groups

// Gives each selector of a group such as "UILabel, UIButton[ tag = 3 ]" an entry with a normalized key in `separated`.
// This entry replaces one that the node has for the same selector alone.
void Resolver::splitSelectorGroup(const HashedList::Entry& group, Node& node, HashedList& separated) {
  // Once the budget refuses a copy, the remaining selectors of the group are skipped too, with one
  // message for the first of them.
  bool isLimitReached = false;
  forEachPart(textOf(group.key), ',', [&](std::string_view member) {
    if (isLimitReached || trimmed(member).empty()) return;
    auto selector = QWCascadingTreeItemFormat::normalizeFormat(member);
    isLimitReached = !nodeBudget_.reserveCopy(group.value);
    if (isLimitReached)
      return NSLog("QWCascadingTree - '%@' is left out: the tree would have too many nodes", selector);
    // Every selector gets its own copy, so "UILabel, UIButton[ tag = 3 ]" ends up as two separate
    // objects under UILabel and UIButton[tag='3'].
    separated.set(selector, node.copyForChild(group.value));
  });
}
void Resolver::splitSelectorGroups(Node& node, const Entries&) {
  // Goes through all entries, not just the unresolved ones, because the new list replaces the old
  // one completely. A group wins over a single selector in either order: set() overwrites an
  // earlier single entry, and a later one is only added if its key is still free. Between two
  // groups, the later one wins.
  HashedList separated;
  for (auto& entry : node.storedEntries())
    if (Node::nodeFrom(entry.value) && isGroup(entry.key) && !isInNormalForm(textOf(entry.key)))
      splitSelectorGroup(entry, node, separated);
    else if (!separated.find(entry.key, entry.hash))
      separated.set(entry.key, entry.value, entry.hash);
  // Assigned only now, since the loop above reads the old list.
  node.storedEntries() = std::move(separated);
}

// ---- references

bool Resolver::mayBeReference(const Object& text) {
  return possibleReferences_.getOrCompute(text, [&](const Object& text) {
    auto path = textOf(text);
    // Only the first key of the path is tested: for "title.font", it is enough that some node has
    // a key "title".
    auto first = path.substr(0, path.find('.'));
    // Equal hashes of different keys can only cause a needless search, not a missed reference.
    // Text with conditions passes too, because its spelling may differ from the normalized key in
    // the tree.
    return keyHashes_.count(hashOf(first)) || QWCascadingTreeItemFormat::mayNeedNormalizing(path);
  });
}

void Resolver::markIfHasReferences(Node& node) {
  for (auto& entry : node.storedEntries())
    if (is<NSString>(entry.value) && mayBeReference(entry.value)) return node.markReferences();
}
void Resolver::markAllWithReferences(Node& node) {
  markIfHasReferences(node);
  node.forEachChild([&](Node& child, const Object&) { markAllWithReferences(child); });
}

// ---- transformers

static bool isTransformable(Key key) {
  return !key.starts_with('@') ||
         (key != QWCascadingTreeInherits && key != QWCascadingTreeImport && key != QWCascadingTreeDevice);
}
static const QWCascadingTreeTransformer& transformerIn(const Object& object) {
  // The cast isn't checked, so the array given to the constructor may hold nothing but
  // transformers.
  return static_cast<QWCascadingTreeTransformer&>(*object.root());
}
bool Resolver::mayBeAcceptedByTransformer(const HashedList::Entry& entry) {
  // The cached answer also depends on whether the key has held an object so far, so the cache must
  // be emptied when objectKeyHashes_ grows.
  return transformableKeys_.getOrCompute(entry.key, [&](const Object& key) {
    auto mayAccept = [&](const Object& transformer) {
      return transformerIn(transformer).mayAccept(textOf(key), objectKeyHashes_.count(entry.hash));
    };
    return isTransformable(textOf(key)) && std::any_of(transformers_.begin(), transformers_.end(), mayAccept);
  });
}
// Asks first by key alone, which is cached, and calls accepts() with the real value only for the
// keys that remain.
bool Resolver::hasEntryForTransformer(Node& node, Key nodeKey) {
  for (auto& entry : node.storedEntries())
    if (mayBeAcceptedByTransformer(entry))
      for (auto& transformer : transformers_)
        if (transformerIn(transformer).accepts(nodeKey, node, textOf(entry.key), entry.value)) return true;
  return false;
}

bool Resolver::transformEntries(Node& node, Key nodeKey) {
  if (!hasEntryForTransformer(node, nodeKey)) return false;
  // Loops over a copy, because transformers may change the node. Values are read again for each
  // key, so earlier changes count, but entries added under new keys aren't visited in this loop.
  for (auto& [key, previous, hash] : node.copyOfEntries())
    if (auto value = node.storedValue(textOf(key));
        value && isTransformable(textOf(key)))  // null if a transformer has removed the entry
      for (auto& transformer : transformers_) transformerIn(transformer).transform(nodeKey, node, textOf(key), value);
  return true;
}
void Resolver::runTransformers(Node& root) {
  auto previousCount = keyHashes_.size();
  runTransformersRecursively(root, "", false);
  // With no new key, the marks set during the walk are still right. Otherwise nodes visited early
  // were tested against too few keys, so the whole tree is marked again.
  if (keyHashes_.size() == previousCount) return;
  possibleReferences_ = {};  // there are new keys, which strings may name
  markAllWithReferences(root);
}
void Resolver::runTransformersRecursively(Node& node, Key nodeKey, bool isChanged) {
  // The flag is passed down by value: everything below a changed node is inspected again, while
  // its siblings aren't affected.
  isChanged |= transformEntries(node, nodeKey);
  if (isChanged) {
    auto previousCount = objectKeyHashes_.size();
    node.adoptAddedDictionaries();
    inspectNode(node);
    // A key that now holds an object for the first time may be accepted by a transformer that
    // refused it before.
    if (objectKeyHashes_.size() != previousCount) transformableKeys_ = {};
  }
  // Comes after the inspection, which clears the mark, and before the children, whose turn is
  // next. Unchanged nodes are marked here too.
  markIfHasReferences(node);
  node.forEachChild([&](Node& child, const Object& key) { runTransformersRecursively(child, textOf(key), isChanged); });
}
