// One walker's searches for a way: the last answer, and the search that may be on the worker thread.
#pragma once

#include <atomic>
#include <memory>

#include "map/path_finder.h"
#include "map/path_job.h"
#include "resource/thread_instance.h"

class PathSearch final : public CThreadInstance {
public:
    explicit PathSearch(std::string key) : m_key(std::move(key)) {}

    // Drops the answer, and that of the search under way.
    void forget();
    // Takes over what the worker has found; true while it is still searching.
    bool isBusy();
    stuFinderAStar* answerFor(const ZVMapPoint& start, const ZVMapPoint& end);  // or null
    bool isAnswerNew() const { return m_isAnswerNew; }  // the last isBusy took it over

    // Only while it isn't busy.
    void queue(std::shared_ptr<PathFinder> finder, const ZVMapPoint& start, const ZVMapPoint& end,
               PathFinder::Blocks blocks);
    // On this thread. Without a finder the answer has no result.
    stuFinderAStar& searchNow(PathFinder* finder, const ZVMapPoint& start, const ZVMapPoint& end,
                              const PathFinder::Blocks& blocks);

    bool doThreadWork(const std::string& key) override;

private:
    enum class State { idle, queued, done };

    const std::string m_key;
    stuFinderAStar m_answer;
    bool m_isAnswerNew = false, m_wantsWorkersAnswer = false;

    // While the state is `queued` the rest belongs to the worker.
    std::atomic<State> m_state = State::idle;
    std::shared_ptr<PathFinder> m_finder;
    PathFinder::Blocks m_blocks;
    stuFinderAStar m_job;
};
