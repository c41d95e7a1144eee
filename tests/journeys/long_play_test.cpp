// The short form of `./bench/run crowd`. The time of a frame is left to that one, which has the machine to
// itself.
#include "support/long_play.h"

TEST_F(LongPlay, LeavesNothingInMemoryOrInTheLog) {
    const Outcome outcome = playRounds(firstRounds + 2);
    EXPECT_GT(outcome.casts, 20);
    EXPECT_LT(outcome.megabytesMore, 2);
    EXPECT_THAT(outcome.logged, testing::IsEmpty());
}
