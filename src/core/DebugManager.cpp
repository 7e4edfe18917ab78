/*
 * Keeps a stack of notes on current work that changes only in test builds; popping an empty stack
 * does nothing.
 */
#include "core/DebugManager.h"

#include "core/GlobalConfiguration.h"

void DebugManager::Push(std::string info) {
    if (GlobalConfiguration::IsTesting()) _exceptionInfoList.push_back(std::move(info));
}

void DebugManager::Pop() {
    if (GlobalConfiguration::IsTesting() && !_exceptionInfoList.empty()) _exceptionInfoList.pop_back();
}
