/*
 * Writes deployment.ini files and reads them through base::deployment(). The paths must be set and
 * the files written before its first call, as the values it has read then stay.
 */
#include "base/deployment.h"

#include "engine/files.h"
#include "support/temporary_folder.h"

TEST(Deployment, IsReadOnceFromTheGameData) {
    TemporaryFolder folder;
    engine::Files::getInstance().setPackagedPath(folder.path());
    // Spaces and line ends around a key and its value are dropped, and only the first '='
    // separates them, so "a=b [c];#d" stays whole. '#' starts a comment at the start of a line,
    // not within a value. A line without '=' sets nothing, and an unknown key is passed over.
    engine::Files::getInstance().write(folder.path() + "deployment.ini",
                                       "# keys\r\n"
                                       "passwordSalt = a=b [c];#d \r\n"
                                       "shareAddress=https://example.org/?a=1\n"
                                       "webSignToken\n"
                                       "unknown = 1\n");
    const base::Deployment& deployment = base::deployment();
    EXPECT_EQ(deployment.passwordSalt, "a=b [c];#d");
    EXPECT_EQ(deployment.shareAddress, "https://example.org/?a=1");
    EXPECT_EQ(deployment.webSignToken, "");
    // Not in the file, so it keeps its built-in value.
    EXPECT_EQ(deployment.clientIpAddress, "127.0.0.1");

    engine::Files::getInstance().write(folder.path() + "deployment.ini", "");
    EXPECT_EQ(base::deployment().passwordSalt, "a=b [c];#d");
}

TEST(Deployment, AnUpdateMayBringTheChangedLinesAlone) {
    TemporaryFolder package, updates;
    engine::Files& files = engine::Files::getInstance();
    files.setPackagedPath(package.path());
    files.addSearchPath(updates.path(), true);
    files.write(package.path() + "deployment.ini", "passwordSalt = first\nshareAddress = first\n");
    // The salt is missing here: it can only come from the packaged file, which is therefore read
    // as well.
    files.write(updates.path() + "deployment.ini", "shareAddress = second\n");
    EXPECT_EQ(base::deployment().passwordSalt, "first");
    EXPECT_EQ(base::deployment().shareAddress, "second");
}
