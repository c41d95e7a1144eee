// Texts of 16-bit units, ended by a zero unit: the form in which some texts are measured and hashed.
#pragma once

// Units before the zero unit.
unsigned int _utf_length(const unsigned short* text);

// Fills `out` with at most `capacity` - 1 units and ends it with none: hand in a buffer filled with zeros.
// An invalid text changes nothing. The last argument has no meaning.
void Utf8ToUtf16(const char* text, unsigned short* out, unsigned long capacity, unsigned long = 0);

// Fills `out` with at most `capacity` bytes, the ending zero among them. An invalid text changes nothing.
void Utf16ToUtf8(const unsigned short* text, char* out, unsigned long capacity, unsigned long = 0);
