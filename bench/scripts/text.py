def run():
    s = ""
    for i in range(5000000):
        s = s + "ab"
        if i % 1000 == 0:
            s = ""
        s += "c"
    return s


print(int(run() == ""))
