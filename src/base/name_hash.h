// The 32-bit hash by which old commands, maps and some texts of the login are known to the servers.
#pragma once

#include <cstdint>

// Of a name, and of a text of 16-bit units ended by a zero unit.
uint32_t message_id_crc(const char* name);
uint32_t message_id_crc_32(const unsigned short* text);
