#shader "Shadow"
#vertex shadow.vert
void main() {}
