/*
 * Sends one message through packing and unpacking, then checks that wrong lengths are refused.
 */
#include "net/cmd_adapter.h"

#include "proto/Game_Person.pb.h"

TEST(CommandAdapter, MessagesArePackedAndRead) {
    c_mem_pool pool;
    c_cmd_adapter adapter(&pool);
    Person::BaseMsg message;
    message.set_id(1051);
    message.set_info(std::string(5000, 'x'));
    unsigned int size = 0;
    unsigned char* packed = nullptr;
    adapter.pack(&message, size, &packed);
    ASSERT_TRUE(packed);
    // The 5000 equal characters shrink, so the packed data must be compressed.
    EXPECT_LT(size, 200u);

    std::list<std::unique_ptr<Person::BaseMsg>> messages;
    // Each message takes 8 bytes besides its body.
    const int length = message.ByteSizeLong() + 8;
    const char* bytes = reinterpret_cast<char*>(packed);
    EXPECT_EQ(adapter.unpack(bytes, size, length, messages), length);
    ASSERT_EQ(messages.size(), 1u);
    EXPECT_EQ(messages.front()->info(), message.info());
    EXPECT_EQ(adapter.unpack(bytes, size, length - 1, messages), 0) << "more than was said";
    EXPECT_EQ(adapter.unpack(bytes, size / 2, length, messages), 0);
    EXPECT_EQ(messages.size(), 1u);
    // The buffer comes from the pool and is still read through bytes until here.
    pool.dealloc(packed);
}
