/*
 * Reads tutorial pages from XML and chooses the picture that suits the current language.
 */
#include "data/economy/TutorialDescriptor.h"

#include "core/GlobalConfiguration.h"
#include "data/store/XmlTable.h"

OrderedMap<int, TutorialDescriptor> TutorialDescriptor::Parse(std::string_view text) {
    return ParseRecords<TutorialDescriptor>(text);
}

TutorialDescriptor::TutorialDescriptor(const XmlElement& element) {
    RecordXml xml(element);
    xml("id", _id)("title", _title)("message", _message)("image", _image)("kr", _imageKR);
    xml("width", _width)("height", _height);
    for (const XmlElement& spine : xml.Children()) _spines.emplace_back(spine);
}

// The language is asked for on each call, so a change takes effect at once. A page without a
// Korean picture falls back to _image. The reference lives only as long as the record.
const std::string& TutorialDescriptor::Image() const {
    const bool korean = GlobalConfiguration::GetLocalization() == "Korean";
    return korean && !_imageKR.empty() ? _imageKR : _image;
}
