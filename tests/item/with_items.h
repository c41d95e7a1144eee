// A role in the world whose containers the test fills, and what the client then asks and tells.
#pragma once

#include "config/string_mgr.h"
#include "engine/log.h"
#include "item/package_manager.h"
#include "play/widget_answers.h"
#include "support/in_world.h"

// Puts a role into the world with containers chosen by the test, and turns what the client does
// into short strings for comparison. A test calls enterWith() first, then feeds further items with
// arrive(), and reads the results through contents(), asked() and tips(). The windows' scripts are
// replaced by stubs that write their name and arguments into Heard.
class WithItems : public InWorld {
protected:
    // Types from 3000 on are equipment.
    struct Piece {
        // The kind is the container's number. The fields are raw message text, added at the end of
        // the record.
        int kind, slot;
        int64_t serial;
        int type, count = 1;
        std::string fields = "";
    };

    // Each of these windows says that it was opened, and with what.
    WithItems() {
        for (const std::string name : {"QXBag", "QXStorage", "QXItemTip", "QXTempBag", "QXNewEquipTipUI"}) {
            program.write("upd/Script/" + name + ".lua",
                          name + " = {main = function(...) Heard = (Heard and Heard .. ' ' or '') .. '" +
                              name + "(' .. table.concat({...}, ',') .. ')' end}");
        }
    }

    void enterWith(const std::vector<Piece>& pieces, int bagSize = 10) {
        enter();
        // Created once and never deleted, because the widgets keep using it after the test that
        // set it has ended.
        static auto* answers = new TipCatcher;
        widgets::setGame(*answers);
        std::string all =
            engine::format("ID_COMMAND_Package_SetRoleInitAllItem n_bagsize: %d n_storesize: 4", bagSize);
        for (const Piece& piece : pieces)
            all += (piece.type >= 3000 ? " s_equipdata " : " s_itemdata ") + record(piece);
        hear(all);
        // Entering sends requests of its own, which are dropped here so that askedNothing() starts
        // from zero.
        sentCommands();
    }

    static std::string record(const Piece& piece) {
        const std::string info = engine::format(
            "{econtype: %d n16index: %d n64_serial: %lld dw_data_id: %d dw_num: %d %s}", piece.kind,
            piece.slot, static_cast<long long>(piece.serial), piece.type, piece.count, piece.fields.c_str());
        // Equipment wraps the common fields in item_info, while plain items carry them directly.
        return piece.type >= 3000 ? "{item_info " + info + "}" : info;
    }
    void arrive(const Piece& piece) {
        hear((piece.type >= 3000 ? "ID_COMMAND_Package_AddNewEquip s_equipdata "
                                 : "ID_COMMAND_Package_AddNewItem s_item ") +
             record(piece));
    }

    // A container as "slot:serial", with "*count" above 1 and "!" when locked.
    std::string contents(int kind) {
        // A locked pile of five in slot 0 with serial 10 reads "0:10*5!".
        std::string text;
        for (const auto& [slot, item] : *items.getItemMap(kind)) {
            text += (text.empty() ? "" : " ") + std::to_string(slot) + ":" + std::to_string(item.m_n64Serial);
            if (item.m_nNum != 1) text += "*" + std::to_string(item.m_nNum);
            if (item.m_bLock) text += "!";
        }
        return text;
    }

    template <class Command>
    std::string asked(Command command) {
        return server.receive(command).ShortDebugString();
    }
    bool askedNothing() {
        // Heartbeats go out with time and not because of a test's deeds, so they don't count. The
        // commands are used up by the look.
        std::vector<int> commands = sentCommands();
        std::erase(commands, int{ID_COMMAND_WORD_CS_heartbeat});
        return commands.empty();
    }

    // Those since the last look, with "|" between them.
    static std::string tips() { return std::exchange(TipCatcher::tips, ""); }

    PackageManager& items = PackageManager::getInstance();

private:
    struct TipCatcher : WidgetAnswers {
        void showTipInChat(const std::string& text) override { tips += (tips.empty() ? "" : "|") + text; }
        // Static, so that tips() can read it without the object made in enterWith().
        static inline std::string tips;
    };
};
