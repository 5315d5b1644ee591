import { useNavigate, useParams } from "react-router";
import MemberListPage from "../MemberListPage.tsx";
import { MemberDialog } from "./MemberDialog.tsx";

/** The routes that create and edit a member: the dialog over its list. */
export default function MemberDialogPage() {
  const navigate = useNavigate();
  const { id } = useParams();
  return (
    <>
      <MemberListPage />
      <MemberDialog
        key={id}
        memberId={id ? Number(id) : undefined}
        onClose={() => navigate("/member/index", { replace: true })}
      />
    </>
  );
}
