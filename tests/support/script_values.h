// What scripts get from native functions, as text.
#pragma once

#include <string>

// The results of an expression in which the native functions need no table. Texts stand in quotes and the
// keys of tables in order: "3 {Id='7' Slots={1 2}}". An error of the script fails the test.
std::string evaluate(const std::string& expression);
