/*
 * Calculates with packed calendar times by turning them into seconds since 2000 and back, so that
 * carries over minutes, months and leap years come from the calendar of std::chrono. ServerTime
 * builds on this: it stores a pair of times, the server's and the device's, and adds to the first
 * what the device has counted since the second.
 */
#include "base/date_time.h"

#include <algorithm>
#include <bit>
#include <chrono>
#include <cstdio>
#include <ctime>

using namespace std::chrono;

// The six fields fill 32 bits exactly, and std::bit_cast demands equal sizes.
static_assert(sizeof(tagDWORDTime) == 4);

tagDWORDTime::tagDWORDTime(uint32_t word) {
    *this = std::bit_cast<tagDWORDTime>(word);
}
tagDWORDTime::operator uint32_t() const {
    return std::bit_cast<uint32_t>(*this);
}

static constexpr sys_days epoch = 2000y / January / 1;

// Seconds since 2000. Words come from the network: a month or day 0 counts as the first, a day past the end
// of its month runs on into the next.
static int64_t secondsSince2000(tagDWORDTime time) {
    // Four bits can hold months up to 15; those past 12 count as December. 31 February 2023
    // becomes 3 March.
    sys_days month = year(2000 + time.year) / std::clamp<int>(time.month, 1, 12) / 1;
    int64_t days = (month - epoch).count() + std::max<int>(time.day, 1) - 1;
    return ((days * 24 + time.hour) * 60 + time.minute) * 60 + time.second;
}

// The seconds must not be negative, or the remainders would be too. The year has six bits, so 2063
// is the last that fits.
static tagDWORDTime fromSeconds(int64_t seconds) {
    year_month_day date(epoch + days(seconds / 86400));
    tagDWORDTime time;
    time.year = static_cast<int>(date.year()) - 2000;
    time.month = static_cast<unsigned>(date.month());
    time.day = static_cast<unsigned>(date.day());
    time.hour = seconds / 3600 % 24;
    time.minute = seconds / 60 % 60;
    time.second = seconds % 60;
    return time;
}

tagDWORDTime GetCurrentDWORDTime() {
    time_t now = std::time(nullptr);
    tm local{};
    localtime_r(&now, &local);
    tagDWORDTime time;
    // tm_year counts from 1900: 2024 is 124 there and becomes 24.
    time.year = local.tm_year % 100;
    time.month = local.tm_mon + 1;
    time.day = local.tm_mday;
    time.hour = local.tm_hour;
    time.minute = local.tm_min;
    time.second = local.tm_sec;
    return time;
}

bool IsLeapYear(int number) {
    return year(number).is_leap();
}

uint32_t CalcTimeDiff(tagDWORDTime a, tagDWORDTime b) {
    // The difference is taken with signed 64-bit numbers, so an earlier a gives a negative value
    // that can be raised to 0 instead of wrapping round.
    return std::max<int64_t>(secondsSince2000(a) - secondsSince2000(b), 0);
}

uint32_t CalcTimeDiff2(tagDWORDTime a, tagDWORDTime b) {
    return secondsSince2000(a) < secondsSince2000(b) ? 0xFFFFFFFF : CalcTimeDiff(a, b);
}

tagDWORDTime IncreaseTime(tagDWORDTime time, uint32_t seconds) {
    return fromSeconds(secondsSince2000(time) + seconds);
}

tagDWORDTime DecreaseTime(tagDWORDTime time, uint32_t seconds) {
    // Stops at midnight of 1 January 2000, the earliest time that a word can hold.
    return fromSeconds(std::max<int64_t>(secondsSince2000(time) - seconds, 0));
}

tagDWORDTime AddDay(tagDWORDTime time) {
    // The division drops the time of day: 5 March 14:07 gives 6 March 00:00.
    int64_t days = secondsSince2000(time) / 86400 + 1;
    return fromSeconds(days * 86400);
}

int WhichWeekday(tagDWORDTime time) {
    return weekday(epoch + days(secondsSince2000(time) / 86400)).c_encoding();
}

bool DwordTime2DataTime(char* buffer, size_t size, tagDWORDTime time) {
    if (size < 20) return false;
    std::snprintf(buffer, size, "20%02u-%02u-%02u %02u:%02u:%02u", time.year, time.month, time.day, time.hour,
                  time.minute, time.second);
    return true;
}

bool DataTime2DwordTime(tagDWORDTime& time, const char* text, size_t length) {
    // The time is cleared even when the text is then refused.
    time = 0;
    if (length != 19) return false;
    // Reads two digits at a fixed place, so the dividers aren't looked at. The copy ends the
    // number, and the text itself needs no closing zero.
    auto number = [text](int at) { return std::atoi(std::string(text + at, 2).c_str()); };
    time.year = number(2);
    time.month = number(5);
    time.day = number(8);
    time.hour = number(11);
    time.minute = number(14);
    time.second = number(17);
    return true;
}

ServerTime& ServerTime::getInstance() {
    static ServerTime* instance = new ServerTime;
    return *instance;
}

void ServerTime::synchronism_time(tagDWORDTime serverTime) {
    m_serverTime = serverTime;
    m_localTime = GetCurrentDWORDTime();
    m_synchronised = true;
}

tagDWORDTime ServerTime::cal_current_server_dword_time() const {
    tagDWORDTime now = GetCurrentDWORDTime();
    // Told 12:00:00 when the device showed 11:58:00, it answers 12:05:00 once the device shows
    // 12:03:00. If the device's clock is set back before m_localTime, the difference is 0 and the
    // answer stays at m_serverTime.
    return m_synchronised ? IncreaseTime(m_serverTime, CalcTimeDiff(now, m_localTime)) : now;
}
