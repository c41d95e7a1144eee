// The configuration tables with 50,000 rows in all: the time to load them beside what the XML parser alone
// needs for the same files, the memory they keep beside the size of the files, and the time of a look-up.
#include "config/tables.h"

#include <benchmark/benchmark.h>
#include <malloc.h>
#include <tinyxml2.h>

#include <ctime>
#include <random>

#include "../tests/support/temporary_folder.h"
#include "config/text_loader.h"
#include "engine/files.h"

namespace {

// Every seventh table is a large one.
constexpr int largeRows = 5000, smallRows = 357;

// The list follows the order of tables.def, since both macros expand to the address of a table's
// one instance. `Data` picks the large tables by their index in it, so moving a line there changes
// which tables are large.
const std::vector<config::AnyTable*>& tables() {
    static const std::vector<config::AnyTable*> all = {
#define TABLE(NAME, ...) &ConfigTable::NAME##Config::s_kInstance,
#define TWO_KEY_TABLE TABLE
#include "config/tables.def"
    };
    return all;
}

// Like those of a game: small numbers mostly; texts that are empty, a picture's number or a few words.
std::string makeRow(const config::Columns& columns, int number, std::minstd_rand& random) {
    const char* texts[] = {"", "", "6002900001", "青铜剑", "攻击附近的敌人，并使其流血五秒"};
    std::string row = "<content";
    for (const auto& column : columns) {
        // Three values in four are below 100; the fourth is any result of the generator, at most
        // 2147483646, which still fits a signed 32-bit column.
        std::string value = std::to_string(random() % 4 ? random() % 100 : random());
        if (column.kind == config::Columns::Kind::Text) value = texts[random() % std::size(texts)];
        if (column.kind == config::Columns::Kind::Color) value = "{255,128,0}";
        // Comes last to override the kinds above: the first column counts the rows from 0, so
        // `lookUp` knows which keys exist.
        if (&column == &*columns.begin()) value = std::to_string(number);
        row += " " + column.name + "=\"" + value + "\"";
    }
    return row + "/>\n";
}

// Writes the files once. The generator keeps its default seed, so each run gets the same rows.
struct Data {
    Data() {
        auto& files = engine::Files::getInstance();
        files.setWritablePath(folder.path());
        files.setPackagedPath(folder.path());
        files.makeDirectories(folder.path() + "xml");
        std::minstd_rand random;
        for (size_t i = 0; i < tables().size(); ++i) {
            std::string text = "<root>\n";
            // Large are the tables at 1, 8, 15 and so on.
            for (int row = 0; row < (i % 7 == 1 ? largeRows : smallRows); ++row) {
                text += makeRow(tables()[i]->columns(), row, random);
            }
            text += "</root>\n";
            size += text.size();
            files.write(folder.path() + "xml/" + tables()[i]->file(), text);
        }
    }

    TemporaryFolder folder;
    size_t size = 0;
};

const Data& data() {
    static Data instance;
    return instance;
}

template <class Function>
double secondsOfWork(Function function) {
    // The processor time of this thread alone: waiting for the disk does not count, nor would work
    // handed to another thread.
    auto now = [] {
        timespec time;
        clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
        return time.tv_sec + time.tv_nsec / 1e9;
    };
    double start = now();
    function();
    return now() - start;
}

// Large blocks are mapped outside the heap and appear only in `hblkhd`, so both numbers are
// needed.
size_t memoryInUse() {
    auto info = mallinfo2();
    return info.uordblks + info.hblkhd;
}

void load(benchmark::State& state) {
    // The first call of data() writes the files, here before any timing.
    double size = data().size, parsing = 0, loading = 0;
    for (auto _ : state) {
        parsing += secondsOfWork([] {
            for (config::AnyTable* table : tables()) {
                tinyxml2::XMLDocument document;
                document.LoadFile((data().folder.path() + "xml/" + table->file()).c_str());
            }
        });
        // Released before the first reading of the memory, so that the difference is not reduced
        // by the tables of the round before.
        for (config::AnyTable* table : tables()) table->Release();
        size_t before = memoryInUse();
        loading += secondsOfWork([] { TextLoader::LoadAllTable(); });
        state.counters["memory/files"] = (memoryInUse() - before) / size;
    }
    state.counters["load/parse"] = loading / parsing;
    state.counters["files_MB"] = size / 1e6;
}
BENCHMARK(load)->Unit(benchmark::kMillisecond)->Iterations(10);

// In two of the large tables.
template <class Table>
void lookUp(benchmark::State& state, const Table& table) {
    // True when `load` was filtered out of the run; otherwise its last round has left the tables
    // filled.
    if (table.rows().empty()) {
        data();
        TextLoader::LoadAllTable();
    }
    std::vector<typename Table::Key> keys;
    std::minstd_rand random;
    // The keys are made beforehand, so that neither the generator nor the conversion to text is
    // timed. Each lies between 0 and 4999, a row that a large table has.
    for (int i = 0; i < 1024; ++i) {
        if constexpr (std::is_same_v<typename Table::Key, std::string>) {
            keys.push_back(std::to_string(random() % largeRows));
        } else {
            keys.push_back(random() % largeRows);
        }
    }
    size_t i = 0;
    for (auto _ : state) benchmark::DoNotOptimize(table.Get(keys[i++ % keys.size()]));
}
BENCHMARK_CAPTURE(lookUp, number, ConfigTable::PackageDataConfig::s_kInstance);
BENCHMARK_CAPTURE(lookUp, text, ConfigTable::GlobalVariableConfig::s_kInstance);

}  // namespace
