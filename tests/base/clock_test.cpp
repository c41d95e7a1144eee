/*
 * Sets the game time by hand to test double clicks, then compares the device's clock in its
 * several forms. IsDoubleClick() remembers the time of its last call, so the order of the steps
 * matters.
 */
#include "base/clock.h"

#include "base/day_time.h"

TEST(Clock, TwoTapsCountAsOneDoubleClickInTheirTime) {
    int64_t time = 1000;
    base::setGameTime(time);
    EXPECT_FALSE(IsDoubleClick());
    // Steps of 51 and 299 count, 50 and 300 don't. Each is measured from the call before, even one
    // that gave false: after the step back to 1600, 1660 is a double click.
    const std::pair<int, bool> steps[] = {{50, false},  {51, true},    {299, true},
                                          {300, false}, {-100, false}, {60, true}};
    for (const auto& [step, isDouble] : steps) {
        base::setGameTime(time += step);
        EXPECT_EQ(IsDoubleClick(), isDouble) << step;
    }
    // Only the low 32 bits remain: 2^32 + 2 becomes 2.
    base::setGameTime(0x100000002);
    EXPECT_EQ(getCurSysTime(), 2u);
}

TEST(Clock, TheDevicesTimeInItsForms) {
    // The sign in TZ is reversed: UTC-8 means eight hours ahead of UTC, hence the added 8 * 3600
    // below.
    setenv("TZ", "UTC-8", 1);
    int64_t before = DayTime::tick();
    EXPECT_GT(before, 1600000000000);
    EXPECT_LE(before / 1000, timeout_gettime());
    EXPECT_THAT(getcurrTime(), testing::MatchesRegex("20[0-9]{6} [0-9]{2}:[0-9]{2}:[0-9]{2}"));
    time_t local = before / 1000 + 8 * 3600;
    // The hour follows eight digits of date and a space, so it starts at index 9.
    EXPECT_EQ(std::stoi(getcurrTime().substr(9, 2)), std::gmtime(&local)->tm_hour);
}
