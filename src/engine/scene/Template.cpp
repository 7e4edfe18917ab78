/*
 * Turns XML into a template, a tree of nodes whose parts hold ready-made setters, and builds
 * objects from it as often as asked. Parse hands the root element to TemplateReader, which lays it
 * over its style, takes in an included template or adds the parts, and then puts attributes and
 * children on top. Build makes the whole tree with its plain fields first and sets the references
 * last. Later setters win, so the order in which they are added matters. A wrong value or an
 * unknown name in the markup costs a warning with file and line, not the template.
 */
#include "engine/scene/Template.h"

#include "engine/Runtime.h"
#include "engine/base/Log.h"
#include "engine/base/Xml.h"
#include "engine/files/Resources.h"
#include "engine/scene/Scene.h"

namespace engine {

namespace {

// Named starting points for elements, from content/Styles.xml, and the colours of the palette.
class Styles {
public:
    Styles() {
        const auto file = Resources::Current().FileOf("Styles.xml");
        if (file.empty()) return;
        std::string text;
        if (!log::Guarded("Styles.xml", [&] { _document = ParseXml(text = ReadFile(file)); })) return;
        const auto place = [&](const XmlElement& element) {
            return "Styles.xml:" + std::to_string(LineAt(text, element.offset_debug()));
        };
        for (const XmlElement& element : _document->document_element().children()) {
            const std::string name = element.attribute("name").value();
            // A button named big is kept as "button:big", so a label may have a big of its own.
            // The later of two with the same key wins.
            if (element.name() != std::string_view("color"))
                _styles[element.name() + (":" + name)] = element;
            else
                log::Guarded(place(element),
                             [&] { NameColor(name, ParseValue<Color>(element.attribute("value").value())); });
        }
        // A circle would send the reader round without end. Styles go one at a time: when a and b
        // name each other, the first one looked at is dropped, and the other then leads nowhere
        // and stays.
        std::erase_if(_styles, [&](const auto& style) {
            std::vector<XmlElement> seen;
            if (!LeadsBack(style.second, seen)) return false;
            log::Error(place(style.second) + ": the style leads back to itself");
            return true;
        });
    }
    XmlElement Find(const XmlElement& element, std::string_view style) const {
        if (style.empty()) return {};
        const auto found = _styles.find(element.name() + std::string(":") + std::string(style));
        return found == _styles.end() ? XmlElement() : found->second;
    }

private:
    // Whether the styles that this one or what stands in it names lead to the first of `seen` again.
    bool LeadsBack(const XmlElement& style, std::vector<XmlElement>& seen) const {
        // Coming back to a style other than the first stops the walk without blaming the first.
        // For a, b, c and b again, asking about a gives false; the circle is found when b or c has
        // its turn.
        if (std::ranges::count(seen, style) > 0) return style == seen.front();
        seen.push_back(style);
        const auto names = [&](const XmlElement& element) {
            const XmlElement next = Find(element, element.attribute("style").value());
            return next && LeadsBack(next, seen);
        };
        // find_node looks at what stands below the style but not at the style itself, hence both
        // calls.
        return names(style) || style.find_node(names);
    }

    XmlDocument _document;
    std::unordered_map<std::string, XmlElement> _styles;
};

void SetAttribute(XmlElement& element, const pugi::xml_attribute& source) {
    auto attribute = element.attribute(source.name());
    if (!attribute) attribute = element.append_attribute(source.name());
    attribute.set_value(source.value());
}

}  // namespace

// Turns the elements of one file into nodes.
class TemplateReader {
public:
    TemplateReader(std::string_view text, const std::string& path)
        : _text(text), _path(path), _styles(Runtime::Current().Single<Styles>()) {}

    Template::Node Object(const XmlElement& source) {
        // A styled element is a merged copy that lives in scratch, so scratch must last until Fill
        // is through.
        pugi::xml_document scratch;
        const XmlElement element = Styled(source, scratch);
        Template::Node node;
        if (element.name() == std::string_view("include")) node = Included(element);
        const std::size_t included = node.parts.size();
        if (included == 0) AddParts(node, element);

        // Comes last, so that the element's setters stand behind those of an include and overrule
        // them when Set runs the lists in order.
        Fill(node, element);
        return node;
    }

private:
    // The element's attributes and what stands inside it. A child of the same name as one that an included template
    // brought changes that one.
    void Fill(Template::Node& node, const XmlElement& element) {
        for (const auto& attribute : element.attributes()) SetAttribute(node, element, attribute);
        // Only children that were there before count for a match below, so two of one name that
        // reach this loop make two objects.
        const std::size_t brought = node.children.size();
        for (const XmlElement& child : element.children()) {
            if (child.type() != pugi::node_element) continue;
            const ClassInfo* type = ClassInfo::ByElement(child.name());
            if (child.name() == std::string_view("component")) {
                AddComponent(node, child, ClassInfo::ByName(child.attribute("type").value()));
            } else if (type && type->isInline) {
                AddComponent(node, child, type);
            } else if (!IsContent(element, child)) {
                const auto end = node.children.begin() + brought;
                const auto known = std::find_if(node.children.begin(), end, [&](const Template::Node& other) {
                    return !other.name.empty() && other.name == child.attribute("name").value();
                });
                // A known child already has its parts, so its attributes and contents go straight
                // on top without Object.
                if (known != end)
                    Fill(*known, child);
                else
                    node.children.push_back(Object(child));
            }
        }
    }

    // The element on top of its style, and that on top of its own.
    XmlElement Styled(const XmlElement& source, pugi::xml_document& scratch) {
        const std::string_view style = source.attribute("style").value();
        if (style.empty()) return source;
        const XmlElement base = _styles.Find(source, style);
        if (!base) {
            Complain(source, "no style \"" + std::string(style) + "\" for <" + source.name() + ">");
            return source;
        }
        // What a style brings stands where it is asked for.
        const std::ptrdiff_t offset = _offsets[base.internal_object()] = OffsetOf(source);
        // Holds the style merged with its own style, and may go once that is copied to scratch.
        // With a style b built on a, the order is a, then b, then source on top.
        pugi::xml_document below;
        XmlElement merged = scratch.append_copy(Styled(base, below));
        merged.find_node([&](const XmlElement& brought) {
            _offsets[brought.internal_object()] = offset;
            return false;
        });
        // The style's name is its key in Styles, not a name for the object. It goes before
        // Overlay, which may bring the element's own.
        merged.remove_attribute("name");
        Overlay(merged, source);
        merged.remove_attribute("style");
        return merged;
    }

    // The source wins attribute by attribute, not as a whole: a child with color red and size 2 in
    // the target, met by one of the same name with color blue, ends with blue and size 2. A child
    // without a name, or with a new one, is added at the end.
    void Overlay(XmlElement target, const XmlElement& source) {
        _offsets[target.internal_object()] = OffsetOf(source);
        for (const auto& attribute : source.attributes()) engine::SetAttribute(target, attribute);
        for (const XmlElement& child : source.children()) {
            const std::string_view name = child.attribute("name").value();
            const XmlElement known = name.empty() ? XmlElement() : target.find_child([&](const XmlElement& other) {
                return other.attribute("name").value() == name;
            });
            if (known)
                Overlay(known, child);
            else
                NoteOffsets(target.append_copy(child), child);
        }
    }

    // A copy doesn't know where it was written.
    void NoteOffsets(const XmlElement& copy, XmlElement source) {
        // Walks both trees in step, which works because append_copy keeps the number and order of
        // the children.
        _offsets[copy.internal_object()] = OffsetOf(source);
        source = source.first_child();
        for (const XmlElement& child : copy.children()) {
            NoteOffsets(child, source);
            source = source.next_sibling();
        }
    }
    // Noted offsets come first, so a copy of a copy still leads back to the text; offset_debug
    // serves for elements that were parsed from the text itself.
    std::ptrdiff_t OffsetOf(const XmlElement& element) const {
        const auto copied = _offsets.find(element.internal_object());
        return copied == _offsets.end() ? element.offset_debug() : copied->second;
    }

    // Returns a copy, so what Fill changes stays out of the loaded template. With a bad path the
    // node is empty, but it is still filled and becomes an object.
    Template::Node Included(const XmlElement& element) {
        const char* path = element.attribute("path").value();
        if (const auto included = Resources::Current().Load<Template>(path)) return included->_root;
        Complain(element, "no template \"" + std::string(path) + "\" to include");
        return {};
    }

    void AddParts(Template::Node& node, const XmlElement& element) {
        const std::string_view name = element.name();
        if (name == "object" || name == "include") return;
        const ClassInfo* type = ClassInfo::ByElement(name);
        if (!type || type->isInline) {
            Complain(element, "unknown element <" + std::string(name) + ">");
            return;
        }
        // Companions go first and the element's own part last, where back() finds it for
        // ReadContent.
        for (const std::string& companion : type->companions)
            if (const ClassInfo* other = ClassInfo::ByName(companion)) node.parts.push_back({other, {}, {}});
        node.parts.push_back({type, {}, {}});
        ReadContent(node.parts.back(), element);
    }

    void AddComponent(Template::Node& node, const XmlElement& element, const ClassInfo* type) {
        if (!type || !type->make) {
            Complain(element, "unknown component \"" + std::string(element.attribute("type").value()) + "\"");
            return;
        }
        node.parts.push_back({type, {}, {}});
        Template::Part& part = node.parts.back();
        for (const auto& attribute : element.attributes())
            if (attribute.name() != std::string_view("type") && !SetField(part, element, attribute))
                Unknown(element, attribute);
        ReadContent(part, element);
    }

    void ReadContent(Template::Part& part, const XmlElement& element) {
        const auto complain = [this](const XmlElement& inside, const std::string& what) { Complain(inside, what); };
        if (part.type->content) part.fields.push_back(part.type->content(element, complain));
    }

    // Whether the child was read by its element's own component, and is no object.
    static bool IsContent(const XmlElement& element, const XmlElement& child) {
        const ClassInfo* type = ClassInfo::ByElement(element.name());
        return type && type->content && !ClassInfo::ByElement(child.name()) &&
               child.name() != std::string_view("object") && child.name() != std::string_view("include");
    }

    // What every object has, whatever its components.
    static bool SetProperty(Template::Node& node, std::string_view name, std::string_view value) {
        using Node = Template::Node;
        using Text = std::string_view;
        // active and hidden write the same flag, and the later attribute wins: active false
        // followed by hidden false ends active. What a parser throws here is reported by
        // SetAttribute.
        static constexpr struct {
            Text name;
            void (*set)(Node& node, Text value);
        } properties[] = {
            {"name", [](Node& node, Text value) { node.name = value; }},
            {"at", [](Node& node, Text value) { node.position = ParsePlace(value); }},
            {"turn", [](Node& node, Text value) { node.rotation = FromAngles(ParseTurn(value)); }},
            {"scale", [](Node& node, Text value) { node.scale = ParseValue<vec3>(value); }},
            {"active", [](Node& node, Text value) { node.active = ParseValue<bool>(value); }},
            {"hidden", [](Node& node, Text value) { node.active = !(node.hidden = ParseValue<bool>(value)); }},
            {"tag", [](Node& node, Text value) { node.tag = value; }},
            {"layer", [](Node& node, Text value) { node.layer = ParseLayer(value); }},
        };
        for (const auto& property : properties)
            if (property.name == name) return property.set(node, value), true;
        return false;
    }

    void SetAttribute(Template::Node& node, const XmlElement& element, const pugi::xml_attribute& attribute) {
        const std::string_view name = attribute.name();
        if (name == "style" || (name == "path" && element.name() == std::string_view("include"))) return;
        try {
            if (SetProperty(node, name, attribute.value())) return;
        } catch (const std::exception& e) {
            return Complain(element, std::string(name) + ": " + e.what());
        }
        // Parts that come with others, like a button's collider, take only what nobody else does: its size is the
        // picture's.
        bool known = false;
        // The parts that aren't inline go first, and each of them that has the field takes it.
        // Inline parts are asked if none did, and then just the first that has it takes it.
        for (const bool isInline : {false, true})
            for (Template::Part& part : node.parts)
                if (part.type->isInline == isInline && (!isInline || !known))
                    known |= SetField(part, element, attribute);
        if (!known) Unknown(element, attribute);
    }

    static int ParseLayer(std::string_view text) {
        const int known = layers::ByName(text);
        return known >= 0 ? known : ParseValue<int>(text);
    }

    bool SetField(Template::Part& part, const XmlElement& element, const pugi::xml_attribute& attribute) {
        const auto field = part.type->fields.find(attribute.name());
        if (field == part.type->fields.end()) return false;
        try {
            // References are kept apart because what they name may be built later; Build runs them
            // at the end.
            auto& setters = field->second.reference ? part.references : part.fields;
            setters.push_back(field->second.parse(attribute.value()));
        } catch (const std::exception& e) {
            Complain(element, std::string(attribute.name()) + ": " + e.what());
        }
        // True even for a bad value: the name is known, and it shouldn't be reported a second time
        // as unknown.
        return true;
    }

    void Unknown(const XmlElement& element, const pugi::xml_attribute& attribute) {
        Complain(element, "<" + std::string(element.name()) + "> has no \"" + attribute.name() + "\"");
    }

    void Complain(const XmlElement& element, const std::string& what) {
        log::Warning(_path + ":" + std::to_string(LineAt(_text, OffsetOf(element))) + ": " + what);
    }

    std::string_view _text;
    const std::string& _path;
    const Styles& _styles;                                     // read before anything else: they name the colours
    std::unordered_map<const void*, std::ptrdiff_t> _offsets;  // in the text, of elements that are copies
};

std::shared_ptr<Template> Template::Parse(std::string_view xml, const std::string& path) {
    const XmlDocument document = ParseXml(xml);
    auto made = std::make_shared<Template>();
    made->_root = TemplateReader(xml, path).Object(document->document_element());
    // "ui/Menu.xml" gives "Menu.xml". Without a slash find_last_of gives npos, and npos + 1 is 0,
    // so the whole path is the name.
    if (made->_root.name.empty()) made->_root.name = path.substr(path.find_last_of('/') + 1);
    return made;
}

std::shared_ptr<Template> Template::StandIn(const std::string& path) {
    return Parse(
        "<object><model><box color=\"ff00ff\"/></model><label text=\"?\" size=\"40\" color=\"ff00ff\"/></object>",
        path);
}

std::unique_ptr<Object> Template::Build(Scene& scene, int layer) const {
    // Gathers references over the whole tree, because one may name an object that comes later in
    // it. They point into this template's nodes and are used up before the method returns.
    Links links;
    std::unique_ptr<Object> made = Build(scene, _root, nullptr, layer, links);
    made->_name += "(Clone)";
    for (const auto& [component, references] : links) Set(*component, *references);
    return made;
}

std::unique_ptr<Object> Template::Build(Scene& scene, const Node& node, Object* parent, int layer, Links& links) {
    std::unique_ptr<Object> made(new Object(scene, node.name));
    made->_parent = parent;
    made->_tag = node.tag;
    // Below 0 the node has no layer of its own and takes the one handed down: with -1 here and 3
    // in layer it gets 3, which goes on to its children.
    made->_layer = node.layer >= 0 ? node.layer : layer;
    made->_position = node.position;
    made->_rotation = node.rotation;
    made->_scale = node.scale;
    made->_active = node.active;
    made->_hidden = node.hidden;
    made->_components.reserve(node.parts.size());
    // The parts are adopted before a field is set, so that a setter can already find its
    // neighbours, and in order, so that component i belongs to part i.
    for (const Part& part : node.parts) made->Adopt(part.type->make(), *part.type);
    for (std::size_t i = 0; i < node.parts.size(); ++i) {
        Component& component = *made->_components[i];
        Set(component, node.parts[i].fields);
        if (!node.parts[i].references.empty()) links.emplace_back(&component, &node.parts[i].references);
    }
    made->_children.reserve(node.children.size());
    for (const Node& child : node.children)
        made->_children.push_back(Build(scene, child, made.get(), made->_layer, links));
    return made;
}

void Template::Set(Component& component, const Setters& values) {
    for (const auto& set : values) {
        try {
            set(component);
        } catch (...) {
            log::Failure(component.Host().Path() + ": " + component._class->name);
        }
    }
}

}  // namespace engine
