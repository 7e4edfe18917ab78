/*
 * Keeps two tables of component classes, by class name and by template element, and turns paths
 * from templates into objects. Register reads the names that Element or Inline have set, so these
 * must have run before it. ByName and ByElement give null for what isn't registered.
 */
#include "engine/scene/ClassInfo.h"

#include <map>

#include "engine/base/Log.h"
#include "engine/scene/Object.h"

namespace engine {

namespace {

// Filled while the program starts, before anything reads them.
std::map<std::string, ClassInfo*, std::less<>>& Names() {
    // Built at the first call, since Register runs from static objects in other files, whose order
    // of creation isn't fixed.
    static std::map<std::string, ClassInfo*, std::less<>> names;
    return names;
}
std::map<std::string, ClassInfo*, std::less<>>& Elements() {
    static std::map<std::string, ClassInfo*, std::less<>> elements;
    return elements;
}

}  // namespace

void ClassInfo::Register(ClassInfo& info, std::string name) {
    info.name = name;
    // The first class keeps the name. An element that two classes claim also stays with the first,
    // but without a message.
    if (!Names().emplace(std::move(name), &info).second) log::Error("two component classes are called " + info.name);
    for (const std::string& element : info.elements) Elements().emplace(element, &info);
}

const ClassInfo* ClassInfo::ByName(std::string_view name) {
    const auto found = Names().find(name);
    return found == Names().end() ? nullptr : found->second;
}

const ClassInfo* ClassInfo::ByElement(std::string_view element) {
    const auto found = Elements().find(element);
    return found == Elements().end() ? nullptr : found->second;
}

ClassInfo& ClassInfo::Element(std::string element, std::vector<std::string> with) {
    elements = {std::move(element)};
    companions = std::move(with);
    isInline = false;
    return *this;
}

ClassInfo& ClassInfo::Inline(std::string element) {
    elements = {std::move(element)};
    isInline = true;
    return *this;
}

Object* ClassInfo::Resolve(Component& from, std::string_view path) {
    Object* node = &from.Host();
    if (path.starts_with('/')) {
        while (node->Parent()) node = node->Parent();
        path.remove_prefix(1);
    }
    while (node && path.starts_with("..")) {
        node = node->Parent();
        path.remove_prefix(path.starts_with("../") ? 3 : 2);
    }
    // For "../Other" node is by now the parent and path is "Other". Above the root node is null,
    // which ends in the warning and a null result.
    Object* target = node && !path.empty() ? node->Find(path) : node;
    if (!target) log::Warning(from.Host().Path() + ": nothing at \"" + std::string(path) + "\"");
    return target;
}

}  // namespace engine
