#include "platform/Foundation/XML/NSXMLNode.h"

#include <libxml/xpath.h>
#include <libxml/xpathInternals.h>

IMPLEMENT(NSXMLNode)

static xmlNode* asNode(void* node) { return static_cast<xmlNode*>(node); }
static std::string_view view(const xmlChar* text) { return text ? reinterpret_cast<const char*>(text) : ""; }
static const xmlChar* xmlText(const std::string& text) { return reinterpret_cast<const xmlChar*>(text.c_str()); }

static String takeString(xmlChar* text) {  // frees `text`, which the library has allocated for the caller
  auto result = text ? make<NSString>(view(text)) : nullptr;
  xmlFree(text);
  return result;
}
static std::string nameOf(const xmlNode& node) {
  bool named = node.type == XML_ELEMENT_NODE || node.type == XML_ATTRIBUTE_NODE;
  if (!named) return {};
  auto prefix = node.ns ? view(node.ns->prefix) : "";
  return std::string(prefix) + (prefix.empty() ? "" : ":") + std::string(view(node.name));
}

Ref<NSXMLNode> NSXMLNode::wrapNode(void* pointer) const {
  if (!pointer) return {};
  auto node = make<NSXMLNode>();
  node->tree_ = tree_;
  node->node_ = pointer;
  return node;
}

String NSXMLNode::name() const { return node_ ? nameOf(*asNode(node_)) : String(); }
String NSXMLNode::stringValue() const { return takeString(xmlNodeGetContent(asNode(node_))); }

Array NSXMLNode::children() const {
  auto nodes = make<NSMutableArray>();
  for (auto child = node_ ? asNode(node_)->children : nullptr; child; child = child->next)
    if (child->type != XML_DTD_NODE) nodes->addObject(wrapNode(child));
  return nodes;
}
Array NSXMLNode::elementsForName(Key name) const {
  auto found = make<NSMutableArray>();
  for (auto child = node_ ? asNode(node_)->children : nullptr; child; child = child->next)
    if (child->type == XML_ELEMENT_NODE && nameOf(*child) == name) found->addObject(wrapNode(child));
  return found;
}
String NSXMLNode::attributeForName(Key attribute) const {
  if (!node_ || asNode(node_)->type != XML_ELEMENT_NODE) return {};
  for (auto a = asNode(node_)->properties; a; a = a->next)
    if (auto node = reinterpret_cast<xmlNode*>(a); nameOf(*node) == attribute)
      return takeString(xmlNodeGetContent(node));
  return {};
}

// ---- paths

static void registerPrefixes(xmlXPathContext& context, xmlNode* node) {
  if (node->type == XML_DOCUMENT_NODE) node = xmlDocGetRootElement(context.doc);
  std::unique_ptr<xmlNs*, decltype(xmlFree)> namespaces(xmlGetNsList(context.doc, node), xmlFree);
  for (auto declared = namespaces.get(); declared && *declared; ++declared)
    if ((*declared)->prefix) xmlXPathRegisterNs(&context, (*declared)->prefix, (*declared)->href);
}

Array NSXMLNode::nodesForXPath(const String& path, Ref<NSError>* error) const {
  auto found = make<NSMutableArray>();
  if (!node_) return found;
  std::unique_ptr<xmlXPathContext, decltype(&xmlXPathFreeContext)> context(xmlXPathNewContext(asNode(node_)->doc),
                                                                           xmlXPathFreeContext);
  context->node = asNode(node_);
  context->error = [](void*, auto*) {};  // otherwise the library prints the errors
  registerPrefixes(*context, asNode(node_));
  std::unique_ptr<xmlXPathObject, decltype(&xmlXPathFreeObject)> result(
      xmlXPathEval(xmlText(path->utf8()), context.get()), xmlXPathFreeObject);
  if (!result || result->type != XPATH_NODESET)
    return NSError::report(error, NSFormatErrorDomain, context->lastError.code,
                           format("the path '%@' is invalid or doesn't select nodes", path));
  for (int i = 0; result->nodesetval && i < result->nodesetval->nodeNr; ++i)
    if (auto node = result->nodesetval->nodeTab[i];
        node->type != XML_NAMESPACE_DECL)  // namespace nodes are destroyed together with `result`
      found->addObject(wrapNode(node));
  return found;
}
