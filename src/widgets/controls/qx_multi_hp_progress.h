// A large amount, such as the life of a boss, as lines on top of each other. The uppermost shows what is left
// of it; what is lost runs out visibly, line by line.
#pragma once

#include <string>
#include <vector>

#include "widgets/controls/qx_lua_progress.h"

class QXMultiHpProgress : public QXBaseLuaProgress {
public:
    static constexpr ENodeType nodeType = ENT_MULTI_HP_PROGRESS;

    // A line stands for lineAmount (0: one line for all), and there are at most lineLimit (0: any number). A
    // full line takes runTime seconds to run out. The lines' pictures are separated by ",", the lowest first.
    static QXMultiHpProgress* create(const std::string& picture, int style, int lineAmount, int lineLimit,
                                     float runTime, const std::string& linePictures) {
        return engine::make<QXMultiHpProgress>(picture, style, lineAmount, lineLimit, runTime, linePictures);
    }
    bool init(const std::string& picture, int style, int lineAmount, int lineLimit, float runTime,
              const std::string& linePictures);

    void SetProgressPercent(int64_t current, int64_t maximum) override;
    int GetProgressPercent() const override;
    // There is no single back or bar picture: ResetProgressPicEx sets those of the lines.
    engine::Node* GetProgrameBack() const override { return nullptr; }
    void ResetProgressPic(const std::string&, const engine::Size&, int) override {}  // switched off
    void ResetProgressPicEx(const std::string& picture, const engine::Size& size, int style,
                            const std::string& linePictures);

    int GetCurLineCount() const { return m_lineCount; }
    int GetMaxLineCount() const { return m_maxLineCount; }
    // With the next value the lines are laid out anew.
    void SetMaxDefaultLineHp(int64_t amount);
    void SetMaxDefaultLineCount(int limit);
    void SetNeedResetPercent(bool need) { m_needsReset = need; }
    void ResetPercent(int64_t current, int64_t maximum);  // laid out anew, at rest

private:
    void layOutLines();
    void split(int64_t value);
    float percentOf(int64_t partOfLine) const;
    std::string GetLinePic(int line) const;
    void showLine(QXNormalProgressTimer* bar, int line, float percentage);
    void drain(QXNormalProgressTimer* bar, float from, float to, float seconds, bool emptiesLine);

    void StopPercentRun();
    void RunPercent(int64_t value);
    void OneLinePlayOverFun();

    // From front to back: what is left of the line, what was just lost of it, the next line, what was lost of
    // that one.
    engine::Ref<QXNormalProgressTimer> m_top, m_trail, m_under, m_backing;
    int64_t m_maximum = -1, m_current = 0;
    int64_t m_remainder = 0;  // in the uppermost line
    int64_t m_lineSize = 1000;
    int64_t m_lineAmount = 0;
    int m_lineLimit = 0;
    int m_lineCount = 1, m_maxLineCount = 1;
    std::vector<std::string> m_linePictures;
    int m_style = 1;
    float m_runTime = 0.5f;
    bool m_needsReset = false;
};
