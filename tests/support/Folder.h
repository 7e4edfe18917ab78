#pragma once

#include <cstdlib>
#include <filesystem>
#include <string>

// An empty folder for one test, gone with it.
struct Folder {
    Folder() {
        std::string name = std::filesystem::temp_directory_path() / "harrowfen-XXXXXX";
        path = mkdtemp(name.data());
    }
    ~Folder() { std::filesystem::remove_all(path); }
    Folder(const Folder&) = delete;

    std::filesystem::path path;
};
