/*
 * Turns what follows from a step into one line of text and compares it with the expected line. The
 * method start swaps in numbered texts, enters the world, listens to the events and throws away
 * what entering caused. After that expect carries out each step and calls outcome, which gathers
 * events, results, chat lines and requests. Each call takes only what is new, so a step left
 * unread would show up in the next one.
 */
#include "support/exchanges.h"

#include <google/protobuf/message.h>
#include <google/protobuf/text_format.h>

#include "base/text.h"
#include "engine/log.h"
#include "net/tcp_client.h"
#include "social/chat_mgr.h"

namespace {

// Text 203 reads "#203", while the four listed ids keep a placeholder for a name, as in
// "%s#13108". That "%s" is passed as an argument, so it reaches the table unchanged.
std::string numberedTexts() {
    const std::set<int> withName = {13108, 13109, 13118, 13119};
    std::string table = "<root>";
    for (int id = 1; id < 14000; ++id) {
        table +=
            engine::format(R"(<content ID="%d" str="%s#%d"/>)", id, withName.contains(id) ? "%s" : "", id);
    }
    return table + "</root>";
}

// "1822(dw_leaderid: 7 b_agree: true)".
std::string describe(const Person::BaseMsg& request) {
    using namespace google::protobuf;
    // Only what the client sends is listed: RECEIVED expands to nothing, and BOTH gives its
    // outgoing type. An id that isn't listed makes the lookup below throw.
    static const std::map<int, std::string> types = {
#define SENT(ID, NAME, MESSAGE) {ID, #MESSAGE},
#define RECEIVED(ID, NAME, MESSAGE)
#define BOTH(ID, NAME, TO, FROM) {ID, #TO},
#include "proto/commands.def"
    };
    std::string fields;
    std::string name = types.at(request.id());
    replace_str(name, "::", ".");
    // The pool knows types by dotted names, hence the replacement above. If it has no such type,
    // the brackets stay empty.
    if (const Descriptor* type = DescriptorPool::generated_pool()->FindMessageTypeByName(name)) {
        const std::unique_ptr<Message> message(
            MessageFactory::generated_factory()->GetPrototype(type)->New());
        // Partial parsing accepts a request that lacks required fields, so it can still be shown.
        message->ParsePartialFromString(request.info());
        TextFormat::Printer printer;
        printer.SetSingleLineMode(true);
        printer.PrintToString(*message, &fields);
    }
    return std::to_string(request.id()) + "(" + trim_left_right(fields) + ")";
}

}  // namespace

void Exchanges::start(const std::map<std::string, std::string>& shortNames) {
    // Must be written before enter, which starts the program and loads the tables.
    program.write("upd/xml/String.xml", numberedTexts());
    enter();
    m_shortNames = shortNames;
    for (const auto& [event, name] : shortNames) listen(event);
    outcome();
}

void Exchanges::expect(const std::vector<Step>& steps) {
    for (size_t i = 0; i < steps.size(); ++i) {
        const std::string& text = steps[i].messages;
        // Text whose first word begins with "ID_" is messages, and other text is an expression. A
        // deed has no text, so it must not be taken for one.
        const bool isExpression = !text.empty() && text.find("ID_") != text.find_first_not_of(" \n");
        if (!isExpression) {
            if (steps[i].deed) {
                steps[i].deed();
            } else {
                hear(text);
            }
        }
        // The expression is evaluated before outcome looks at the events, so those it raises
        // belong to the same step. A mismatch doesn't stop the steps after it.
        EXPECT_EQ(outcome(isExpression ? evaluate(text) : ""), steps[i].outcome)
            << "step " << i + 1 << " " << text;
    }
}

std::string Exchanges::outcome(const std::string& results) {
    constexpr int mark = 65001;  // no real command: what was sent before it has arrived
    std::string told = heard();
    // The bracket keeps an event's name from matching the beginning of a longer one.
    for (const auto& [event, name] : m_shortNames) replace_str(told, event + "(", name + "(");
    if (!results.empty()) told += " " + results;
    for (const s_receive_chat_info& line : ChatMgr::getInstance().getWaitingLines()) {
        // The lines aren't removed from the chat here; the number of the last one told keeps them
        // from being told twice.
        if (line.seq <= m_lastLine) continue;
        told += (line.channel == SEND_CHANNEL_SYSTEM ? " tip(" : " line(") + line.text + ")";
        m_lastLine = line.seq;
    }
    c_tcp_client::getSingleton()->sendStructMsg(mark, "");
    server.take(mark);
    for (const Person::BaseMsg& request : server.takeAll()) {
        // Heartbeats depend on time and not on the step, so they would make the outcome vary.
        if (request.id() != ID_COMMAND_WORD_CS_heartbeat) told += " " + describe(request);
    }
    return trim_left(told);
}
