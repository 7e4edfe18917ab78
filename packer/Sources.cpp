/*
 * Merges a folder of XML and CSV files into one document of tables, a store of texts, and a map of
 * where things were written. The constructor does this: it takes the files in the order of their
 * paths, and XML goes through ReadTables or ReadDocument to Merge. From there Expand,
 * ExpandElement and Write call each other down the tree and turn ranges, steps and <with> into
 * plain elements. ReadTexts checks the lines of a CSV and spreads them over their keys. Mistakes
 * are collected while reading goes on, and the public queries then look into the finished result.
 */
#include "packer/Sources.h"

#include <algorithm>
#include <cctype>
#include <cmath>
#include <cstring>
#include <optional>
#include <span>
#include <vector>

#include "core/Languages.h"
#include "core/StringHelper.h"
#include "data/store/TableManager.h"
#include "engine/base/Log.h"
#include "engine/base/Parse.h"
#include "engine/base/Utf.h"
#include "engine/files/Csv.h"
#include "engine/files/Resources.h"

namespace packer {

namespace {

// Elements that a table has once, however many files add to them.
constexpr std::pair<std::string_view, std::string_view> sections[] = {
    {"Block", "presets"}, {"Block", "blocks"}, {"pcExpSetData", "expSets"}, {"pcAdvExpSetData", "expSets"}};

// The parent's name counts too, so <blocks> is a section under <Block> and an ordinary element
// elsewhere. Merge joins the sections and Expand passes over them; both must ask here, or a
// section would be written twice or lost.
bool IsSection(const XmlElement& element) {
    const std::pair<std::string_view, std::string_view> name{element.parent().name(), element.name()};
    return std::find(std::begin(sections), std::end(sections), name) != std::end(sections);
}

// Tables whose records stand in sets: what holds for a set holds for the records in it.
constexpr std::string_view inSets[] = {"levelSets", "pcObjLvSetData", "skillSetData", "equipEnhanceData",
                                       "skillAreaData"};

bool HoldsSets(const XmlElement& table) {
    return std::find(std::begin(inSets), std::end(inSets), table.name()) != std::end(inSets);
}

// "KEY,English,Korean", and so on.
const std::string textsHeader = [] {
    std::string header = "KEY";
    for (const Language& language : LANGUAGES) header.append(",").append(language.name);
    return header;
}();

constexpr int mostElements = 10'000;  // of one range: more are a slip of the pen

// "1..30" or "0.5..2"
struct Range {
    // The second number may be the lower one: "5..1" runs down. A range is whole when neither
    // number has a point, so "1.0..3" isn't.
    double from, to;
    bool whole;
    double Length() const { return std::abs(to - from); }
};

std::optional<Range> ReadRange(std::string_view text) {
    const auto dots = text.find("..");
    if (dots == text.npos) return {};
    const std::string from(text.substr(0, dots)), to(text.substr(dots + 2));
    // This number is just a test that both sides can be read, before std::stod, which throws on
    // text that is no number. The values are kept as doubles, because a float can't hold every
    // whole number above 16777216 and long ids would be rounded.
    float number = 0;
    if (!engine::ReadNumber(from, number) || !engine::ReadNumber(to, number)) return {};
    return Range{std::stod(from), std::stod(to), (from + to).find('.') == text.npos};
}

// "3 @4 2": 3, and from the fourth element on 2. The part that holds for this one; the whole text when it has no steps.
std::string_view StepAt(std::string_view text, int number) {
    std::string_view value = text;
    // For "3 @4 2" and number 2, value becomes "3" and the loop stops, because 4 > 2. For number 4
    // it goes on to what stands behind the blank, "2". The steps must rise, as the first one
    // beyond number ends the search.
    for (auto at = text.find(" @"); at != text.npos; at = text.find(" @", at + 1)) {
        const auto blank = std::min(text.find(' ', at + 1), text.size());
        int from = 0;
        // A " @" without a number behind it is ordinary text, as in "Deals @value", and the whole
        // is given back unchanged.
        if (!engine::ReadNumber(text.substr(at + 2, blank - at - 2), from)) return text;
        if (value == text) value = text.substr(0, at);
        if (from > number) break;
        value = engine::Trimmed(text.substr(blank, text.find(" @", blank) - blank));
    }
    return value;
}

bool Fits(std::string_view pattern, std::string_view name) {
    if (pattern.starts_with('!')) return name != pattern.substr(1);
    if (pattern.ends_with('*')) return name.starts_with(pattern.substr(0, pattern.size() - 1));
    return name == pattern;
}

void Walk(const XmlElement& element, std::span<const std::string_view> steps,
          const std::function<void(const XmlElement&)>& visit) {
    if (steps.empty()) return visit(element);
    for (const XmlElement& child : element.children())
        if (child.type() == pugi::node_element && Fits(steps[0], child.name())) Walk(child, steps.subspan(1), visit);
}

// The fields of a line of a CSV, as the game reads them; none when a quote in it isn't closed.
std::vector<std::string> FieldsOf(std::string_view line) {
    std::vector<std::string> fields;
    // An open quote shows up as a line in the log, so the log is caught while the reader runs, and
    // a line in it drops the fields.
    const engine::log::Capture log;
    engine::CsvReader(line).Next(fields);
    if (!log.Lines().empty()) fields.clear();
    return fields;
}

// What the game fills in, in the order of the alphabet: "@1 @value". A chain in a skill's description is known by its
// ';'. It swallows what touches it in front and, when it ends in a field ("ef…"), what touches it behind: then this
// belongs to its name.
std::string PlaceholdersOf(std::string_view text) {
    std::vector<std::string_view> found;
    for (const std::string_view word : StringHelper::Split(text, " ")) {
        for (auto at = word.find('@'); at != word.npos; at = word.find('@', at + 1)) {
            const auto end = std::find_if(word.begin() + at + 1, word.end(),
                                          [](unsigned char c) { return !std::isalnum(c) && c != '_' && c != ';'; });
            const std::string_view name(word.begin() + at, end);
            // "(@a;b_c)" is kept as "(@a;b_c", without the bracket behind it, but "(@a;b_efX)" is
            // kept whole.
            const bool isChain = name.find(';') != name.npos;
            const bool takesAll = isChain && name.substr(name.rfind('_') + 1).starts_with("ef");
            found.emplace_back(isChain ? word.begin() : name.begin(), takesAll ? word.end() : name.end());
        }
    }
    // A translation may put them in another order: "@value for @1" and "@1: @value" both become
    // "@1 @value".
    std::ranges::sort(found);
    std::string all;
    for (const std::string_view name : found) all.append(all.empty() ? "" : " ").append(name);
    return all;
}

// Of the fields of a line: its key, the English text, and the others.
std::vector<std::string> FaultsOfText(const std::vector<std::string>& fields) {
    static const std::vector<std::string> columns = FieldsOf(textsHeader);
    if (fields.empty()) return {"has a quote that isn't closed"};
    if (fields.size() > columns.size())
        return {"has " + std::to_string(fields.size() - 1) + " texts: one with a comma stands in quotes"};
    std::vector<std::string> faults;
    std::string lacking;
    for (std::size_t i = 1; i < columns.size(); ++i) {
        if (i >= fields.size() || engine::Trimmed(fields[i]).empty()) {
            lacking += (lacking.empty() ? "lacks " : ", ") + columns[i];
            continue;
        }
        // The English field exists here, since a line too short for it has left by the continue
        // above. In the first round English is compared with itself and gives no fault.
        const std::string own = PlaceholdersOf(fields[i]), english = PlaceholdersOf(fields[1]);
        if (own != english) faults.push_back("has \"" + own + "\" in " + columns[i] + " for \"" + english + "\"");
    }
    if (!lacking.empty()) faults.push_back(lacking);
    return faults;
}

// The keys that one line of texts is for: "name_5..7" stands for name_5, name_6 and name_7.
std::vector<std::string> KeysOf(std::string_view text) {
    const auto dots = text.find("..");
    if (dots == text.npos) return {std::string(text)};
    // In "name_5..7" the last character before the dots that is no digit is '_', so the range
    // begins at "5..7". When digits alone stand before the dots, npos + 1 gives 0, the start of
    // the text.
    const auto digits = text.find_last_not_of("0123456789", dots - 1) + 1;
    const auto range = ReadRange(text.substr(digits));
    if (!range || range->Length() > mostElements) return {std::string(text)};
    // "name_7..5" gives the same keys as "name_5..7". The numbers are printed anew, so
    // "name_05..07" begins with name_5.
    const auto [from, to] = std::minmax(range->from, range->to);
    std::vector<std::string> keys;
    for (double number = from; number <= to; ++number)
        keys.push_back(std::string(text.substr(0, digits)) + std::to_string(std::llrint(number)));
    return keys;
}

std::string ReadText(const std::filesystem::path& path) {
    std::string bytes = engine::ReadFile(path);
    const std::string text = engine::TextFrom(bytes);
    if (text == bytes) return bytes;
    const auto [bad, other] = std::ranges::mismatch(bytes, text);
    // The first byte that the conversion changed gives the line. The constructor takes "line N: "
    // off again to make the place of the mistake.
    throw std::runtime_error("line " + std::to_string(engine::LineAt(bytes, bad - bytes.begin())) +
                             ": this is no UTF-8: save the file as UTF-8");
}

}  // namespace

struct Sources::File {
    std::string name, text;
    XmlDocument document;
    std::vector<std::ptrdiff_t> lineEnds;

    File(std::string name, std::string bytes) : name(std::move(name)), text(std::move(bytes)) {
        for (auto at = text.find('\n'); at != text.npos; at = text.find('\n', at + 1)) lineEnds.push_back(at);
        document = engine::ParseXml(text);
    }
    Place PlaceOf(const XmlElement& element) const {
        const auto line = std::lower_bound(lineEnds.begin(), lineEnds.end(), element.offset_debug());
        return {name, 1 + static_cast<int>(line - lineEnds.begin())};
    }
};

// The place of an element among those that one range makes, and what the values around it are there.
struct Sources::Along {
    // The index counts from 0, and a count of 0 means that no range is around. A curve of 1 is a
    // straight way from the first value to the last.
    int index = 0, count = 0;
    float curve = 1;

    // None for a range outside of any.
    std::optional<std::string> ValueOf(std::string_view text) const {
        const std::string_view step = StepAt(text, index + 1);
        const auto range = ReadRange(step);
        if (!count && (range || step != text)) return {};
        if (!range) return std::string(step);
        // Ids count along, however bent the others are.
        const bool counts = range->whole && range->Length() == count - 1;
        // With five elements, "100..200" and a curve of 2, the third has index 2 and part 0.5;
        // squared that is 0.25, which gives 125 instead of 150. "101..105" has as many values as
        // elements, so it goes up by one and ignores the curve. A single element gets part 0,
        // which avoids a division by zero.
        const double part = count == 1 ? 0 : static_cast<double>(index) / (count - 1);
        const double value = range->from + (range->to - range->from) * (counts ? part : std::pow(part, curve));
        return range->whole ? std::to_string(std::llrint(value)) : engine::NumberText(static_cast<float>(value));
    }
};

Sources::Sources(const std::filesystem::path& folder, Mistakes& mistakes) : _mistakes(mistakes) {
    for (const std::string_view name : TableManager::TableNames()) {
        _tables.Add(std::string(name), _document.append_child(std::string(name).c_str()));
    }
    // In the order of their names, so that everybody packs the same bytes.
    std::vector<std::filesystem::path> paths;
    if (std::filesystem::exists(folder)) {
        for (std::filesystem::recursive_directory_iterator entry(folder), end; entry != end; ++entry) {
            // Editors and other systems hide their notes beside the files.
            if (!entry->path().filename().string().starts_with("."))
                paths.push_back(entry->path());
            else
                entry.disable_recursion_pending();
        }
    }
    std::sort(paths.begin(), paths.end());
    for (const std::filesystem::path& path : paths) {
        try {
            if (path.extension() == ".csv") ReadTexts(path);
            if (path.extension() != ".xml") continue;
            const File file(path.string(), ReadText(path));
            const std::string stem = path.stem().string();
            IsDocument(stem) ? ReadDocument(file, stem) : ReadTables(file);
        } catch (const std::runtime_error& error) {
            // A file that can't be read is noted here, and the loop goes on with the next, so one
            // run reports the mistakes of all files.
            _whole = false;
            // "line 12: what is wrong with it"
            const std::string_view text = error.what();
            int line = 1;
            const auto colon = text.find(": ");
            if (text.starts_with("line ") && colon != text.npos) engine::ReadNumber(text.substr(5, colon - 5), line);
            _mistakes.Add({path.string(), line}, std::string(text.substr(colon == text.npos ? 0 : colon + 2)));
        }
    }
}

bool Sources::Has(std::string_view table) const {
    // The known tables are made empty at the start, so their being there proves nothing: a line
    // above 0 shows that Merge filled one from a file. The texts of the CSV files have no such
    // place and are asked for separately.
    return PlaceOf(Table(table)).line > 0 || (table == "localization_remote" && !_texts.empty());
}

const XmlElement& Sources::Table(std::string_view name) const {
    // This null element outlives the call, so a reference to it may be returned. Reading from it
    // gives empty values.
    static const XmlElement none;
    const XmlElement* table = _tables.Find(name);
    return table ? *table : none;
}

void Sources::Each(std::string_view way, const std::function<void(const XmlElement&)>& visit) const {
    const auto steps = StringHelper::Split(way, "/");
    for (const auto& [name, table] : _tables)
        if (Fits(steps[0], name)) Walk(table, std::span(steps).subspan(1), visit);
}

Place Sources::PlaceOf(const XmlElement& element) const {
    const auto known = _places.find(element.internal_object());
    return known == _places.end() ? Place{} : known->second;
}

Place Sources::PlaceOf(const XmlElement& element, const char* attribute) const {
    const auto known = _places.find(element.attribute(attribute).internal_object());
    return known == _places.end() ? PlaceOf(element) : known->second;
}

std::string Sources::NameOf(const XmlElement& element) {
    std::string ids;
    XmlElement at = element;
    // Climbs to the element just below the document, which is the table and gives the name in
    // front. Record 3 in set 12 of skillSetData becomes "skillSetData 12/3". On each level the
    // first filled attribute of the list counts, and a level without one adds nothing.
    for (; at.parent().parent(); at = at.parent()) {
        for (const char* name : {"id", "ID", "setId", "key", "level", "uid", "block_id"}) {
            const char* id = at.attribute(name).value();
            if (!*id) continue;
            ids = ids.empty() ? id : id + ("/" + ids);
            break;
        }
    }
    return at.name() + (ids.empty() ? "" : " " + ids);
}

void Sources::ReadTables(const File& file) {
    const XmlElement root = file.document->document_element();
    if (std::strcmp(root.name(), "tables") != 0) {
        _mistakes.Add(file.PlaceOf(root), std::string("the outermost element is <tables>, not <") + root.name() + ">");
        return;
    }
    for (const XmlElement& table : root.children()) {
        if (table.type() != pugi::node_element) continue;
        if (_tables.Has(table.name()))
            Merge(file, table, Table(table.name()));
        else
            _mistakes.Add(file.PlaceOf(table), std::string("there is no table ") + table.name());
    }
}

void Sources::ReadDocument(const File& file, const std::string& name) {
    if (_tables.Has(name)) {
        _mistakes.Add({file.name, 1}, "there is a second " + name);
        return;
    }
    Merge(file, file.document->document_element(), _tables.Add(name, _document.append_child(name.c_str())));
}

void Sources::Merge(const File& file, const XmlElement& from, XmlElement table) {
    _places.try_emplace(table.internal_object(), file.PlaceOf(from));
    for (const auto& attribute : from.attributes()) {
        // The value that came first stays; a second one is reported even if it is the same.
        if (table.attribute(attribute.name()))
            _mistakes.Add(file.PlaceOf(from), std::string(attribute.name()) + " is given in another file as well");
        else
            _places[table.append_copy(attribute).internal_object()] = file.PlaceOf(from);
    }
    for (const XmlElement& child : from.children()) {
        if (!IsSection(child)) continue;
        XmlElement section = table.child(child.name());
        Merge(file, child, section ? section : table.append_child(child.name()));
    }
    Expand(file, from, table, {}, {});
}

void Sources::Expand(const File& file, const XmlElement& from, XmlElement into, const Inherited& inherited,
                     const Along& along) {
    for (const XmlElement& child : from.children()) {
        if (child.type() != pugi::node_element) {
            // A comment cuts a text in pieces, and other files add theirs. Who reads it asks for the first.
            const std::string before = into.text().get();
            into.text().set((before + (before.empty() ? "" : "\n") + child.value()).c_str());
        } else if (std::strcmp(child.name(), "with") == 0) {
            Inherited inner;
            for (const auto& attribute : child.attributes()) inner.emplace_back(attribute, file.PlaceOf(child));
            // The inner attributes go in front, and Write takes the first of a name, so the
            // nearest <with> wins. They are kept as written: a range in them is worked out for the
            // element that receives it.
            inner.insert(inner.end(), inherited.begin(), inherited.end());
            Expand(file, child, into, inner, along);
        } else if (!IsSection(child)) {
            ExpandElement(file, child, into, inherited, along);
        }
    }
}

void Sources::ExpandElement(const File& file, const XmlElement& element, XmlElement into, const Inherited& inherited,
                            const Along& outer) {
    const pugi::xml_attribute first = element.first_attribute();
    const auto steps = ReadRange(first.value());
    // A whole range in the first attribute makes elements even inside another range, and their
    // values then follow the inner one. Inside a range, a first attribute like "0.5..2" is a plain
    // value that runs along with the outer one.
    if (!steps || (outer.count && !steps->whole)) return Write(file, element, into, inherited, outer);

    const Place place = file.PlaceOf(element);
    if (!steps->whole || steps->Length() > mostElements) {
        _mistakes.Add(place, std::string(first.name()) + " can't make elements from \"" + first.value() + "\"");
        return;
    }
    // Both ends count: "1..30" has a length of 29 and makes 30 elements.
    Along along{0, 1 + static_cast<int>(steps->Length()), 1};
    const char* curve = element.attribute("curve").value();
    if (*curve && !engine::ReadNumber(curve, along.curve)) _mistakes.Add(place, "curve is a number, like 1.5");
    for (; along.index < along.count; ++along.index) Write(file, element, into, inherited, along);
}

void Sources::Write(const File& file, const XmlElement& element, XmlElement into, const Inherited& inherited,
                    const Along& along) {
    XmlElement copy = into.append_child(element.name());
    const Place place = file.PlaceOf(element);
    _places[copy.internal_object()] = place;
    const auto add = [&](const pugi::xml_attribute& attribute, const Place& from) {
        // What is there already stays, so an element's own attributes, added first, go before
        // those of <with>. In a range, curve has done its work and isn't written.
        if (copy.attribute(attribute.name()) || (along.count && std::strcmp(attribute.name(), "curve") == 0)) return;
        pugi::xml_attribute written = copy.append_copy(attribute);
        _places[written.internal_object()] = from;
        if (const auto value = along.ValueOf(attribute.value())) {
            written.set_value(value->c_str());
        } else {
            copy.remove_attribute(written);
            _mistakes.Add(from, std::string(attribute.name()) + "=\"" + attribute.value() +
                                    "\" needs a range in the first attribute of its element, or of one around it");
        }
    };
    for (const auto& attribute : element.attributes()) add(attribute, place);
    // Here the element is a set, so the attributes of <with> pass through it to its records.
    if (HoldsSets(into)) return Expand(file, element, copy, inherited, along);
    // A <with> of "10..20" around an element with id="1..3" gives its copies 10, 15 and 20. The
    // attributes end at this element and its children get none, while along goes on, so that
    // children can have ranges too.
    for (const auto& [attribute, from] : inherited) add(attribute, from);
    Expand(file, element, copy, {}, along);
}

void Sources::ReadTexts(const std::filesystem::path& path) {
    const std::string bytes = ReadText(path);
    std::string_view text = bytes;
    // These three bytes mark a file as UTF-8. Left in, they would make the first line differ from
    // the header.
    if (text.starts_with("\xEF\xBB\xBF")) text.remove_prefix(3);
    Place place{path.string()};
    for (const std::string_view part : StringHelper::Split(text, "\n")) {
        const std::string line(engine::Trimmed(part));
        ++place.line;
        if (place.line == 1) {
            if (line != textsHeader) _mistakes.Add(place, "the first line is " + textsHeader);
            if (_texts.empty()) _texts.append(textsHeader) += '\n';
            continue;
        }
        if (line.empty()) continue;
        const auto comma = line.find(',');
        // Without a comma this is the whole line. Such a line lacks its texts and so has faults,
        // which keeps substr(comma) below from being called with npos, where it would throw.
        const std::string name = line.substr(0, comma);
        const std::vector<std::string> faults = FaultsOfText(FieldsOf(line));
        for (const std::string& fault : faults) _mistakes.Add(place, name + " " + fault);
        for (const std::string& key : KeysOf(name)) {
            if (const Place* other = _textKeys.Find(key)) {
                _mistakes.Add(place, key + " is there already: " + other->file + ":" + std::to_string(other->line));
                continue;
            }
            // The key is noted even when the line has faults, so a second line for it is still
            // reported. The texts are kept just from lines without faults, and a key like
            // "name_5..7" writes three lines with the same texts.
            _textKeys.Add(key, place);
            if (faults.empty()) _texts += key + line.substr(comma) + "\n";
        }
    }
}

}  // namespace packer
