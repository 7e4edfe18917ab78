#pragma once

#include "packer/Sources.h"

namespace packer {

// The assets of the game by their names, made from the authors' files. Each table is loaded into the game's store on
// the way: what doesn't load, doesn't leave the packer.
class Packer {
public:
    // Tells all that is wrong with the sources; when some can't be read, nothing but that.
    Packer(const Sources& sources, Mistakes& mistakes);

    const OrderedMap<std::string, std::string>& Assets() const { return _assets; }
    // For a whole game: tells what is missing, and adds what it compares its tables with to notice those of another
    // build.
    void Complete();
    // Takes the place of what the folder held before.
    void Write(const std::filesystem::path& folder) const;

private:
    void AddTable(const std::string& name);
    void AddDocument(const std::string& name);

    const Sources& _sources;
    Mistakes& _mistakes;
    OrderedMap<std::string, std::string> _assets;
};

}  // namespace packer
