/*
 * A large amount is shown as several lines stacked on one another, each worth an equal share. The
 * top bar jumps to the new value, the trail behind it drains to show the loss, and two more bars
 * stand for the line below. SetProgressPercent rebuilds the lines for a new maximum and otherwise
 * runs from the old value to the new one. m_lineCount and m_remainder hold the uppermost line and
 * what is left of it, and the bars are drawn from them. When a line empties, the bars trade places
 * until StopPercentRun restores their order.
 */
#include "widgets/controls/qx_multi_hp_progress.h"

#include <algorithm>
#include <limits>

#include "base/text.h"
#include "engine/actions.h"

bool QXMultiHpProgress::init(const std::string& picture, int style, int lineAmount, int lineLimit,
                             float runTime, const std::string& linePictures) {
    if (!Node::init()) return false;
    setKind(nodeType);
    m_style = style;
    m_runTime = runTime;
    m_lineAmount = std::max(0, lineAmount);
    m_lineLimit = std::max(0, lineLimit);
    int order = 20;
    for (auto* bar : {&m_top, &m_trail, &m_under, &m_backing}) {
        *bar = QXNormalProgressTimer::create(picture);
        (*bar)->setFillStyle(style);
        (*bar)->setPercentage(100);
        addChild(*bar, order);
        order -= 5;
    }
    m_size = AtlasPicture::sizeOf(picture);
    if (m_size.width > 0) publishSize();
    m_size = m_top->getContentSize();
    SplitString(linePictures, m_linePictures, ",");
    return true;
}

int QXMultiHpProgress::GetProgressPercent() const {
    return static_cast<int>(Get100_Percent(m_current, m_maximum));
}

void QXMultiHpProgress::SetMaxDefaultLineHp(int64_t amount) {
    m_lineAmount = std::max<int64_t>(0, amount);
    // The flag makes the next SetProgressPercent rebuild the lines even if the maximum is the
    // same.
    m_needsReset = true;
}

void QXMultiHpProgress::SetMaxDefaultLineCount(int limit) {
    m_lineLimit = std::max(0, limit);
    m_needsReset = true;
}

// Lines.

void QXMultiHpProgress::layOutLines() {
    // A maximum of 1050 at 100 a line gives 10 lines of 105; with a limit of 4 it gives 4 lines of
    // 262. Both results are at least 1, since they are divided by later.
    int64_t count = m_lineAmount == 0 ? 1 : std::max<int64_t>(1, m_maximum / m_lineAmount);
    if (m_lineLimit > 0) count = std::min<int64_t>(count, m_lineLimit);
    m_maxLineCount = static_cast<int>(std::min<int64_t>(count, std::numeric_limits<int>::max()));
    m_lineSize = std::max<int64_t>(1, m_maximum / m_maxLineCount);
}

// An uppermost line is full rather than empty, unless nothing is left at all. What the maximum has beyond
// its equal lines belongs to the highest one.
void QXMultiHpProgress::split(int64_t value) {
    // With lines of 100, a value of 200 is two lines with 100 left in the upper one, and 201 is
    // three with 1 left. Zero is one empty line.
    const int64_t linesBelow =
        value > 0 ? std::min<int64_t>((value - 1) / m_lineSize, m_maxLineCount - 1) : 0;
    m_lineCount = static_cast<int>(linesBelow + 1);
    m_remainder = value - linesBelow * m_lineSize;
}

float QXMultiHpProgress::percentOf(int64_t partOfLine) const {
    // A maximum of 305 in three lines of 101 leaves 2 over, so the highest line is full at 103.
    const int64_t rest = m_lineCount == m_maxLineCount ? m_maximum - m_maxLineCount * m_lineSize : 0;
    return Get100_Percent(partOfLine, m_lineSize + std::max<int64_t>(rest, 0));
}

// The lines take the pictures in turn. While more lines are left than there are pictures, the first picture
// is skipped: it is kept for the lowest line.
std::string QXMultiHpProgress::GetLinePic(int line) const {
    const int pictures = static_cast<int>(m_linePictures.size());
    if (pictures == 0) return "6000100128";
    // Lines count from 0 at the bottom. A single picture is dealt with here because the skipping
    // below would divide by zero.
    if (pictures == 1 || line < 0 || m_lineCount == 1) return m_linePictures[0];
    return m_linePictures[m_lineCount <= pictures ? line % pictures : line % (pictures - 1) + 1];
}

void QXMultiHpProgress::showLine(QXNormalProgressTimer* bar, int line, float percentage) {
    bar->ResetProgressPic(GetLinePic(line));
    bar->setFillStyle(m_style);
    bar->setPercentage(percentage);
}

// Values.

void QXMultiHpProgress::SetProgressPercent(int64_t current, int64_t maximum) {
    // The maximum is at least 1 and the value lies within it, which the division into lines relies
    // on.
    maximum = std::max<int64_t>(1, maximum);
    current = std::clamp<int64_t>(current, 0, maximum);
    if (!m_needsReset && maximum == m_maximum) return RunPercent(current);
    ResetPercent(current, maximum);
    m_needsReset = false;
}

void QXMultiHpProgress::ResetPercent(int64_t current, int64_t maximum) {
    m_current = current;
    m_maximum = maximum;
    layOutLines();
    split(current);
    StopPercentRun();
}

// Jumps to the settled state of m_lineCount and m_remainder, dropping a running drain along with
// its callback. The last line has nothing beneath it, so the lower bars are emptied.
void QXMultiHpProgress::StopPercentRun() {
    const bool isLast = m_lineCount == 1;
    m_trail->stopAllActions();
    m_backing->stopAllActions();
    showLine(m_top, m_lineCount - 1, percentOf(m_remainder));
    m_trail->setPercentage(m_top->getPercentage());
    if (isLast) {
        m_under->setPercentage(0);
    } else {
        showLine(m_under, m_lineCount - 2, 100);
    }
    m_backing->setPercentage(isLast ? 0 : 100);
    int order = 20;
    for (QXNormalProgressTimer* bar : {m_top, m_trail, m_under, m_backing}) {
        bar->setOrder(order);
        order -= 5;
    }
}

void QXMultiHpProgress::drain(QXNormalProgressTimer* bar, float from, float to, float seconds,
                              bool emptiesLine) {
    bar->stopAllActions();
    bar->setPercentage(from);
    std::vector<engine::Action*> steps{engine::ProgressFromTo::create(std::max(0.f, seconds), from, to)};
    if (emptiesLine) steps.push_back(engine::Call::create({this, &QXMultiHpProgress::OneLinePlayOverFun}));
    bar->runAction(engine::Sequence::create(steps));
}

void QXMultiHpProgress::RunPercent(int64_t value) {
    // Settles an unfinished run first, so each loss starts from the full picture of the old value.
    StopPercentRun();
    const int64_t loss = m_current - value;
    if (loss == 0) return;
    m_current = value;
    // A gain is shown at once, without a run.
    if (loss < 0) {
        split(value);
        return StopPercentRun();
    }
    const float perPercent = m_runTime / 100, trail = m_trail->getPercentage();
    // The loss stays within the line. With lines of 100, a run time of 2 seconds and 60 left,
    // losing 20 puts the top at 40 and drains the trail from 60 to 40 in 0.4 seconds.
    if (loss <= m_remainder) {
        m_remainder -= loss;
        m_top->setPercentage(percentOf(m_remainder));
        return drain(m_trail, trail, m_top->getPercentage(), percentOf(loss) * perPercent, false);
    }
    m_top->setPercentage(0);
    m_backing->setPercentage(100);
    if (loss <= m_remainder + m_lineSize) {
        // Worked out before m_lineCount changes, because percentOf measures the highest line
        // differently.
        const float seconds = percentOf(m_remainder) * perPercent;
        m_lineCount = std::max(1, m_lineCount - 1);
        // With 30 left in a line of 100, a loss of 50 leaves 80 in the next one. The trail empties
        // first, then OneLinePlayOverFun drains the backing from 100 to 80.
        m_remainder += m_lineSize - loss;
        m_under->setPercentage(percentOf(m_remainder));
        return drain(m_trail, trail, 0, seconds, true);
    }
    // The loss is more than the next line can take, so the lines between are skipped: the bar
    // below shows the line reached, and one full sweep of the trail stands for them all.
    split(value);
    showLine(m_under, m_lineCount - 1, percentOf(m_remainder));
    drain(m_trail, 100, 0, m_runTime, true);
}

// The next line is now the uppermost one; the two bars of the emptied one stand for the line below it.
void QXMultiHpProgress::OneLinePlayOverFun() {
    int order = 20;
    for (QXNormalProgressTimer* bar : {m_under, m_backing, m_top, m_trail}) {
        bar->setOrder(order);
        order -= 5;
    }
    // m_lineCount already counts without the emptied line, so the one to show beneath is two below
    // it.
    if (m_lineCount < 2) {
        m_top->setPercentage(0);
        m_trail->setPercentage(0);
    } else {
        showLine(m_top, m_lineCount - 2, 100);
        m_trail->setPercentage(100);
    }
    const float from = m_backing->getPercentage(), to = m_under->getPercentage();
    // The backing now acts as the trail. A difference within the same whole percent isn't run.
    if (static_cast<int>(from) != static_cast<int>(to))
        drain(m_backing, from, to, (from - to) * m_runTime / 100, false);
}

void QXMultiHpProgress::ResetProgressPicEx(const std::string& picture, const engine::Size&, int style,
                                           const std::string& linePictures) {
    if (picture.empty() || picture == "0") return;
    layOutLines();
    split(std::max<int64_t>(0, m_current));
    StopPercentRun();
    m_style = style;
    for (QXNormalProgressTimer* bar : {m_top, m_trail, m_under, m_backing}) {
        bar->ResetProgressPic(picture);
        bar->setFillStyle(style);
    }
    // The new line pictures appear when a line is next shown; until then the bars wear the common
    // picture. An empty list keeps the old ones.
    if (!linePictures.empty()) SplitString(linePictures, m_linePictures, ",");
}
