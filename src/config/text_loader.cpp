/*
 * Loads the tables in the order of the list, then calls what the managers have handed in. The
 * loader is each table's source of text: Load fills the buffer, and the table parses it before the
 * next file replaces it.
 */
#include "config/text_loader.h"

#include <map>

#include "base/file_tools.h"
#include "config/tables.h"
#include "engine/files.h"
#include "engine/log.h"

namespace {

enum class Need { Required, Updated, Optional };

std::map<TableReceiver, std::function<void()>>& receivers() {
    static auto* instance = new std::map<TableReceiver, std::function<void()>>;
    return *instance;
}

std::string updatedPath(const std::string& name) {
    return base::updateFolder() + "xml/" + name;
}

}  // namespace

bool TextLoader::LoadAllTable() {
    TextLoader loader;
    return doLoad(loader);
}

bool TextLoader::ReloadAllTable() {
    return LoadAllTable();
}

bool TextLoader::doLoad(TextLoader& loader) {
    static const struct {
        config::AnyTable& table;
        Need need;
    } tables[] = {
#define TABLE(NAME, NEED, ...) {ConfigTable::NAME##Config::s_kInstance, Need::NEED},
#define TWO_KEY_TABLE TABLE
#include "config/tables.def"
    };
    std::string failed;
    for (const auto& [table, need] : tables) {
        // After a required table has failed, the other required ones are skipped; updated and
        // optional ones are still read.
        if (need == Need::Required && !failed.empty()) continue;
        // Both copies add their rows; where they share a key, Get returns the row of the second
        // load.
        if (need == Need::Updated && engine::Files::getInstance().exists(updatedPath(table.file()))) {
            table.Load(loader, true);
        }
        if (!table.Load(loader, false) && need == Need::Required) failed = table.file();
    }
    if (!failed.empty()) {
        engine::log("The game can't start without %s", failed.c_str());
        base::noteDamagedFile("xml/" + failed);
    }
    // The map is sorted by the enum's values, so the order of the handTo calls doesn't matter.
    for (const auto& [receiver, take] : receivers()) take();
    return failed.empty();
}

void TextLoader::handTo(TableReceiver receiver, std::function<void()> take) {
    receivers()[receiver] = std::move(take);
}

bool TextLoader::Load(const char* name, bool fromUpdate) {
    m_text =
        engine::Files::getInstance().readText(fromUpdate ? updatedPath(name) : std::string("xml/") + name);
    // A missing file shows up later, as empty text that fails to parse.
    return true;
}

void TextLoader::OnError(const char* text) {
    engine::log("%s", text);
}
