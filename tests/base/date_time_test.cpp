/*
 * Converts dates between text and a packed 32-bit word, calculates with them and lets the server's
 * clock run past midnight. at() and text() translate in both directions and report a failed
 * conversion themselves, so the tables can be written as plain dates.
 */
#include "base/date_time.h"

#include <chrono>
#include <thread>

static tagDWORDTime at(const std::string& text) {
    tagDWORDTime time;
    EXPECT_TRUE(DataTime2DwordTime(time, text.c_str(), text.size())) << text;
    return time;
}

static std::string text(tagDWORDTime time) {
    // 19 characters and the closing zero.
    char buffer[20];
    EXPECT_TRUE(DwordTime2DataTime(buffer, sizeof buffer, time));
    return buffer;
}

TEST(DateTime, TravelsAsOneWord) {
    // From the top: 6 bits of years since 2000, 4 of month, 5 of day, 5 of hour, 6 of minute, 6 of
    // second. Here they are 24, 3, 5, 14, 7 and 9. Six bits of years end with 2063.
    EXPECT_EQ(at("2024-03-05 14:07:09"), 0x60CAE1C9u);
    EXPECT_EQ(text(0x60CAE1C9), "2024-03-05 14:07:09");
    // Some value other than 0, to see that a failed conversion clears it.
    tagDWORDTime time = 5;
    EXPECT_FALSE(DataTime2DwordTime(time, "2024-03-05", 10));
    EXPECT_EQ(time, 0u);
    char small[19];
    EXPECT_FALSE(DwordTime2DataTime(small, sizeof small, time));
}

TEST(DateTime, Calendar) {
    struct {
        const char* from;
        uint32_t seconds;
        const char* to;
    } const steps[] = {
        {"2023-12-31 23:59:59", 1, "2024-01-01 00:00:00"},
        {"2024-02-28 12:00:00", 86400, "2024-02-29 12:00:00"},
        {"2024-02-29 23:59:59", 1, "2024-03-01 00:00:00"},
        {"2024-01-01 00:00:05", 5, "2024-01-01 00:00:10"},
        {"2000-01-01 00:00:00", 2000000000, "2063-05-18 03:33:20"},
    };
    for (const auto& step : steps) {
        EXPECT_EQ(text(IncreaseTime(at(step.from), step.seconds)), step.to);
        EXPECT_EQ(text(DecreaseTime(at(step.to), step.seconds)), step.from);
        EXPECT_EQ(CalcTimeDiff(at(step.to), at(step.from)), step.seconds);
        // In the wrong order, CalcTimeDiff gives 0, and CalcTimeDiff2 the highest number instead.
        EXPECT_EQ(CalcTimeDiff(at(step.from), at(step.to)), 0u);
        EXPECT_EQ(CalcTimeDiff2(at(step.from), at(step.to)), 0xFFFFFFFFu);
    }
    const std::pair<const char*, const char*> days[] = {
        {"2023-02-28 13:00:00", "2023-03-01 00:00:00"},
        {"2024-02-28 00:00:00", "2024-02-29 00:00:00"},
        {"2024-04-30 23:59:59", "2024-05-01 00:00:00"},
        {"2024-12-31 00:00:01", "2025-01-01 00:00:00"},
    };
    // AddDay goes to the start of the next day and drops the time: 13:00 doesn't become 13:00.
    for (const auto& [day, next] : days) EXPECT_EQ(text(AddDay(at(day))), next);
    EXPECT_EQ(WhichWeekday(at("2000-01-01 00:00:00")), 6);
    EXPECT_EQ(WhichWeekday(at("2024-01-01 23:00:00")), 1);
    EXPECT_EQ(WhichWeekday(at("2024-03-01 00:00:00")), 5);
}

TEST(DateTime, TheServersClockRunsOn) {
    ServerTime& clock = ServerTime::getInstance();
    // Until it is set, the server's clock follows the device's; a second may pass between the two
    // calls.
    EXPECT_LE(CalcTimeDiff(GetCurrentDWORDTime(), clock.cal_current_server_dword_time()), 1u);
    // The last second of a month: one tick must carry through minute, hour and day into the month.
    // The loop then waits for that tick.
    clock.synchronism_time(at("2030-06-30 23:59:59"));
    while (clock.get_current_second() == 59) std::this_thread::sleep_for(std::chrono::milliseconds(10));
    EXPECT_EQ(text(clock.cal_current_server_dword_time()), "2030-07-01 00:00:00");
    EXPECT_EQ(clock.get_current_year(), 2030);
    EXPECT_EQ(clock.get_current_week_day(), 1);
    // All bits set mean month 15, hour 31 and second 63, which no calendar has.
    clock.synchronism_time(0xFFFFFFFF);  // a lying server: any time, but no crash
    clock.cal_current_server_dword_time();
}
