#pragma once

#include <string>
#include <vector>

// What a test build is busy with, the innermost last: names the table that was being loaded when something failed.
class DebugManager {
public:
    static void Push(std::string info);
    static void Pop();
    static const std::vector<std::string>& ExceptionInfoList() { return _exceptionInfoList; }

private:
    static inline std::vector<std::string> _exceptionInfoList;
};
