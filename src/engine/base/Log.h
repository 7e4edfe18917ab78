#pragma once

#include <string>
#include <string_view>
#include <vector>

// Lines for the person who debugs. Each names the id or path that finds the culprit.
namespace engine::log {

enum class Level { Info, Warning, Error };

void Write(Level level, std::string_view text);
inline void Info(std::string_view text) { Write(Level::Info, text); }
inline void Warning(std::string_view text) { Write(Level::Warning, text); }
inline void Error(std::string_view text) { Write(Level::Error, text); }

// Runs `work`; what it throws is logged under `where` and goes no further. False when it threw.
template <class Work>
bool Guarded(std::string_view where, Work&& work);
void Failure(std::string_view where);  // logs the exception that is being handled

// Takes the lines that its thread writes while it lives, instead of printing them: for tests, and for tools that tell more about them.
class Capture {
public:
    struct Line {
        Level level;
        std::string text;
    };
    Capture();
    virtual ~Capture();
    Capture(const Capture&) = delete;

    const std::vector<Line>& Lines() const { return _lines; }
    bool Has(Level level, std::string_view text) const;  // a whole line
    int Count(Level level) const;

protected:
    virtual void Take(const Line& line) { _lines.push_back(line); }

private:
    friend void Write(Level, std::string_view);
    std::vector<Line> _lines;
    Capture* _outer;
};

template <class Work>
bool Guarded(std::string_view where, Work&& work) {
    try {
        work();
        return true;
    } catch (...) {
        Failure(where);
        return false;
    }
}

}  // namespace engine::log
