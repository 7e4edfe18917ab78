#pragma once

#include <string>
#include <vector>

// All that the account of this runtime has, as lines of text.
std::vector<std::string> AccountLines();

// The lines that only one of them has.
std::string Difference(const std::vector<std::string>& device, const std::vector<std::string>& server);
