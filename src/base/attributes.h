// What the attributes of a role are called.
#pragma once

#include <string>

// Empty for an unknown attribute. The flag is 1 for those that are shown as a percentage or a rate, else 0.
std::string GetAttriName(int attribute, int& isRate);
