/*
 * Reads the lower and upper bound of each actor parameter from XML and keys the records by the
 * parameter they bound.
 */
#include "data/battle/ParameterDescriptor.h"

#include "data/store/XmlTable.h"

ParameterDescriptor::ParameterDescriptor(const XmlElement& element) {
    RecordXml xml(element);
    xml("name", _type, Must::Stand)("min", _min)("max", _max);
}

OrderedMap<ActorParameterType, ParameterDescriptor> ParameterDescriptor::Parse(std::string_view text) {
    return ParseRecords<ParameterDescriptor, ActorParameterType>(text, &ParameterDescriptor::_type);
}
