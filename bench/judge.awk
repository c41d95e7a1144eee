# Reads the goals, then a program's results (one member of the JSON on each line), and prints a line for each
# goal. A benchmark without a goal shows its time.
BEGIN { milliseconds["ns"] = 1e-6; milliseconds["us"] = 1e-3; milliseconds["ms"] = 1; milliseconds["s"] = 1e3 }

FNR == NR {
    if (split($0, field, / *\| */) == 5 && field[1] == program) {
        goal[++goals] = field[2] SUBSEP field[3]
        limit[goals] = field[4]
        words[goals] = field[5]
        judged[field[2]] = 1
    }
    next
}

split($0, part, /": /) == 2 {
    key = part[1]; sub(/^ *"/, "", key)
    value = part[2]; gsub(/^"|"?,?$/, "", value)
    if (key == "run_name") { sub(/\/(iterations|real_time|manual_time|min_time).*/, "", value); order[++count] = name = value }
    if (key == "time_unit") result[name, "time"] = result[name, "real_time"] * milliseconds[value]
    result[name, key] = value
}

END {
    for (i = 1; i <= goals; ++i) {
        known = goal[i] in result
        good = known && result[goal[i]] + 0 <= limit[i] + 0
        verdict = good ? "good" : known ? "MISSED" : "FAILED"
        printf "  %-6s %9s  (at most %4s)  %s\n", verdict, known ? sprintf("%.3g", result[goal[i]]) : "?", limit[i], words[i]
        bad += at_any_speed ? !known : !good
    }
    for (i = 1; i <= count; ++i) {
        if (!(order[i] in judged)) printf "  %16.3g  ms              %s\n", result[order[i], "time"], order[i]
    }
    exit bad > 0
}
