// Calendar times as one 32-bit word, the form in which servers and items carry them, and the server's clock.
// They are local times without a time zone, from 2000 to 2063.
#pragma once

#include <cstddef>
#include <cstdint>
#include <string>

// Converts to and from its word, so it compares, travels and is stored as that.
struct tagDWORDTime {
    uint32_t second : 6 = 0;
    uint32_t minute : 6 = 0;
    uint32_t hour : 5 = 0;
    uint32_t day : 5 = 0;
    uint32_t month : 4 = 0;
    uint32_t year : 6 = 0;  // since 2000

    tagDWORDTime() = default;
    tagDWORDTime(uint32_t word);
    operator uint32_t() const;
};

tagDWORDTime GetCurrentDWORDTime();
bool IsLeapYear(int year);

// Seconds from b to a. When a is the earlier one, the first answers 0 and the second 0xFFFFFFFF.
uint32_t CalcTimeDiff(tagDWORDTime a, tagDWORDTime b);
uint32_t CalcTimeDiff2(tagDWORDTime a, tagDWORDTime b);

tagDWORDTime IncreaseTime(tagDWORDTime time, uint32_t seconds);
tagDWORDTime DecreaseTime(tagDWORDTime time, uint32_t seconds);
tagDWORDTime AddDay(tagDWORDTime time);  // the next day at midnight
int WhichWeekday(tagDWORDTime time);     // 0 is Sunday

// As "2024-03-05 14:07:09": 19 characters and the end. False when the buffer or the text has another size.
bool DwordTime2DataTime(char* buffer, size_t size, tagDWORDTime time);
bool DataTime2DwordTime(tagDWORDTime& time, const char* text, size_t length);

// The server's clock: the time that the login server told, and what has passed on the device since.
class ServerTime {
public:
    static ServerTime& getInstance();

    void synchronism_time(tagDWORDTime serverTime);

    // The device's time until the server has told its own.
    tagDWORDTime cal_current_server_dword_time() const;
    int get_current_year() const { return 2000 + cal_current_server_dword_time().year; }
    int get_current_month() const { return cal_current_server_dword_time().month; }
    int get_current_day() const { return cal_current_server_dword_time().day; }
    int get_current_hour() const { return cal_current_server_dword_time().hour; }
    int get_current_minute() const { return cal_current_server_dword_time().minute; }
    int get_current_second() const { return cal_current_server_dword_time().second; }
    int get_current_week_day() const { return WhichWeekday(cal_current_server_dword_time()); }
    int get_week_day(tagDWORDTime time) const { return WhichWeekday(time); }

private:
    ServerTime() = default;

    tagDWORDTime m_serverTime;  // when it was told
    tagDWORDTime m_localTime;   // at that moment
    bool m_synchronised = false;
};
